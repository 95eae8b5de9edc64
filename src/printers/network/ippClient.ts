import { roundToPrecision } from '../../lib/numbers';
import { MM_IN_INCHES, PRINTER_SOURCE_NETWORK_IPP } from '../../model/constants';
import type { FinishedDocument, TargetPrinter, TargetPrinters } from '../groups';
import * as ipp from '../ipp/encode';
import { offerUntilTaken, type Refusal } from '../ipp/offer';
import { askPrinter } from '../ipp/request';
import { isJobTaken, isSuccessful, reasonOf, statusName } from '../ipp/status';
import { type AnnouncedPrinter, type DnsResponse, readAnnouncements, SERVICE_TYPES } from './announcements';
import { NetworkBrowser } from './browser';
import { KnownPrinters } from './knownPrinters';

const POLL_MS = 5000;
const MOST_SILENCE_MS = 30_000;
const STATUS_PATIENCE_MS = 10_000;
/** A printer may print while it reads, and run out of paper. */
const PRINT_PATIENCE_MS = 300_000;

interface NetworkPrinter extends AnnouncedPrinter {
  readonly makeAndModel: string | null;
  /** The address that answered last. */
  readonly address: string | null;
  /** Time of the last good answer. */
  readonly statusTs: number | null;
}

/** Printers that announce themselves on the network. Each is known by the first address that it had. */
export class IPPClient implements TargetPrinters {
  readonly kind = 'network';
  readonly setting = PRINTER_SOURCE_NETWORK_IPP;
  readonly sources = [];
  private readonly printers = new Map<string, NetworkPrinter>();
  private readonly printerRequests = new Set<string>();
  private readonly nameToIpMap = new Map<string, string>();
  private readonly browser = new NetworkBrowser(SERVICE_TYPES, (response) => this.receive(response));
  private timer: NodeJS.Timeout | undefined;
  /** What keeps it from asking the network: told once. */
  private failure = '';

  constructor(
    private readonly known = new KnownPrinters(),
    /** A printer that was not found yet is tried for so long. */
    private readonly patienceMs = 20_000,
  ) {}

  onSwitch(isOn: boolean): void {
    if (isOn) this.start();
    else this.stop();
  }

  start(): void {
    if (this.timer) return;
    this.timer = setInterval(() => this.poll(), POLL_MS);
    this.poll();
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.browser.end();
    this.printers.clear();
    this.printerRequests.clear();
  }

  /** Only those that have answered. */
  list(): readonly TargetPrinter[] {
    return [...this.byId()].flatMap(([id, printer]) =>
      printer.statusTs === null ? [] : { id, name: modelOf(printer), ownName: printer.service },
    );
  }

  /** One that has moved stands at two addresses for a while: the one that has answered last is right. */
  private byId(): ReadonlyMap<string, NetworkPrinter> {
    const found = new Map<string, NetworkPrinter>();
    for (const printer of this.printers.values()) {
      const id = this.known.idOf(printer);
      if ((printer.statusTs ?? 0) >= (found.get(id)?.statusTs ?? 0)) found.set(id, printer);
    }
    return found;
  }

  /** Resolves when the printer has taken the job. What it says against it is what the user reads. */
  print(id: string, document: FinishedDocument): Promise<void> {
    return offerUntilTaken(() => this.offer(id, document), document, this.patienceMs);
  }

  private async offer(id: string, document: FinishedDocument): Promise<Refusal | null> {
    const printer = this.byId().get(id);
    const to = printer?.address;
    // One that announces itself has yet to tell at which of its addresses it prints.
    if (!to) return { reason: 'IPP Client printer not found', mayPass: true };
    const request = { ...printRequest(to, document), to, patienceMs: PRINT_PATIENCE_MS };
    const name = modelOf(printer);
    const reply = await askPrinter(request).catch((error: Error) => {
      throw new Error(`${name} can't be reached: ${error.message}`);
    });
    if (isJobTaken(reply)) return null;
    if (statusName(reply) === 'server-error-busy') return { reason: `${name} is busy`, isBusy: true };
    const { width, height } = document;
    const size = [width, height].map((inches) => roundToPrecision(inches * MM_IN_INCHES, 1)).join(' x ');
    // Few people know "media-col".
    const isSize = reply.unsupported.some((attribute) => attribute.startsWith('media'));
    return { reason: `${name}${isSize ? ` takes no paper of ${size} mm` : ''}: ${reasonOf(reply)}` };
  }

  private receive(response: DnsResponse): void {
    if (!this.timer) return;
    for (const announced of readAnnouncements(response, this.nameToIpMap)) {
      const known = this.printers.get(announced.url);
      this.printers.set(announced.url, {
        makeAndModel: null,
        address: null,
        statusTs: null,
        ...known,
        ...announced,
      });
      if (!known) void this.getPrinterStatus(announced.url);
    }
  }

  private poll(): void {
    for (const { url, statusTs } of this.printers.values()) {
      if (statusTs !== null && Date.now() - statusTs > MOST_SILENCE_MS) this.drop(url);
      else void this.getPrinterStatus(url);
    }
    this.browser.ask().then(
      () => {
        this.failure = '';
      },
      ({ message }: Error) => {
        if (message !== this.failure) console.error(`IPPClient: ${message}`);
        this.failure = message;
      },
    );
  }

  private drop(url: string): void {
    this.printers.delete(url);
    this.printerRequests.delete(url);
  }

  /** A printer that gives no good answer leaves the list, until it announces itself again. */
  private async getPrinterStatus(url: string): Promise<void> {
    const asked = this.printers.get(url);
    if (!asked || this.printerRequests.has(url)) return;
    this.printerRequests.add(url);
    // The first address may be a page for people, or have a certificate that nobody signed.
    const addresses = new Set([asked.address ?? url, url, asked.jobsUrl]);
    for (const address of addresses) {
      const makeAndModel = await readModel(address).catch((error: Error) => {
        console.info(`getPrinterStatus ${address}: ${error.message}`);
        return undefined;
      });
      if (makeAndModel === undefined) continue;
      const printer = this.printers.get(url);
      if (printer) this.printers.set(url, { ...printer, makeAndModel, address, statusTs: Date.now() });
      this.printerRequests.delete(url);
      return;
    }
    this.drop(url);
  }
}

const modelOf = ({ makeAndModel, name }: NetworkPrinter): string => makeAndModel ?? name;

/** Null when the printer doesn't tell; rejects without a good answer. */
const readModel = async (address: string): Promise<string | null> => {
  const reply = await askPrinter({
    operation: ipp.Operation.GetPrinterAttributes,
    printerUri: printerUriOf(address),
    attributes: { 'requested-attributes': ipp.keyword('printer-make-and-model') },
    to: address,
    patienceMs: STATUS_PATIENCE_MS,
  });
  if (!isSuccessful(reply)) throw new Error(statusName(reply));
  const [printer] = reply.printers;
  if (!printer) throw new Error('printerAttributesTag null');
  return String(printer['printer-make-and-model']?.[0] ?? '') || null;
};

const printerUriOf = (address: string): string => {
  const { host, pathname } = new URL(address);
  return `http://${host}${pathname}`;
};

const HUNDREDTHS_OF_MM = MM_IN_INCHES * 100;

const printRequest = (
  address: string,
  { path, copies, width, height, isPortrait, signal }: FinishedDocument,
) => ({
  operation: ipp.Operation.PrintJob,
  printerUri: printerUriOf(address),
  attributes: {
    'requesting-user-name': ipp.name('Tavrel'),
    'job-name': ipp.name('Tavrel Job'),
    'document-format': ipp.mimeType('application/pdf'),
  },
  jobAttributes: {
    copies: ipp.integer(copies),
    'media-col': ipp.collection({
      'media-size': ipp.collection({
        'x-dimension': ipp.integer(Math.round(width * HUNDREDTHS_OF_MM)),
        'y-dimension': ipp.integer(Math.round(height * HUNDREDTHS_OF_MM)),
      }),
    }),
    'orientation-requested': ipp.enumeration(isPortrait ? 3 : 4),
    sides: ipp.keyword('one-sided'),
  },
  document: path,
  signal,
});
