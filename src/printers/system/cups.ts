/*
 * Lists and feeds the printers of macOS and Linux by sending IPP requests to the local CUPS
 * server. The poll for printers and the print itself both go through a cache of driver options,
 * which is keyed by printer and checked against the printer's change time. A print first asks for
 * the printer's state, then turns the user's choices into job attributes, and then offers the job
 * until it is taken. Jobs that were taken are handed to a follower, which reports later trouble
 * through the document.
 */
import type { RequestOptions } from 'node:http';
import { userInfo } from 'node:os';
import { CUPS_CUSTOM_PAPER_PREFIX, CUPS_DRIVER_OPTIONS } from '../../model/constants';
import type { DriverOptionMap } from '../../model/driverOptions';
import type { FinishedDocument, TargetPrinter } from '../groups';
import type { AttributeValues } from '../ipp/decode';
import * as ipp from '../ipp/encode';
import { offerUntilTaken } from '../ipp/offer';
import { askPrinter } from '../ipp/request';
import { isJobTaken, isSuccessful, reasonOf, statusName } from '../ipp/status';
import { readDriverOptions } from './driverOptions';
import { readMacOSCustomPapers } from './macPapers';
import { printOptions } from './printOptions';
import type { PrintSystem } from './systemPrinters';
import { jobAttributes, TakenJobs } from './takenJobs';

const PATIENCE_MS = 10_000;
/**
 * The IPP value of printer-state for a stopped printer, compared with the raw number in the reply.
 */
const STOPPED = 5;
/** Another tray, paper or driver gives it another time. */
const CHANGED = 'printer-config-change-time';

const sockets: Readonly<Record<string, string>> = {
  darwin: '/private/var/run/cupsd',
  linux: '/run/cups/cups.sock',
};

/** Where the print server of this computer listens; its own tools read the same variable. */
const serverAddress = (): RequestOptions => {
  // An empty variable counts as unset, since || passes over it.
  const server = process.env.CUPS_SERVER || sockets[process.platform];
  // A value that begins with a slash is the path of a socket, not a host.
  if (!server || server.startsWith('/')) return { socketPath: server };
  // A version suffix is cut off before the split: "host:8631/version=2.0" gives host and 8631, and
  // "host" alone gives port 631.
  const [host, port = '631'] = server.replace(/\/.*/, '').split(':');
  return { host, port };
};

/** The printers of macOS and Linux. */
export class Cups implements PrintSystem {
  readonly pollMs = 2000;
  /**
   * The follower asks for a job through this callback; null tells it that the server gave no
   * successful answer.
   */
  private readonly taken = new TakenJobs(async (printer, job) => {
    const reply = await this.ask(pathOf(printer), {
      operation: ipp.Operation.GetJobAttributes,
      attributes: { 'job-id': ipp.integer(job), 'requested-attributes': jobAttributes.map(ipp.keyword) },
    });
    return isSuccessful(reply) ? reply.job : null;
  });
  /**
   * The change time is kept beside the options, so a newer time from the server makes an entry
   * stale without a timer.
   */
  private readonly driverOptions = new Map<string, { changed: unknown; options: DriverOptionMap }>();

  async getPrinters(): Promise<readonly TargetPrinter[]> {
    const markers = ['marker-names', 'marker-levels', 'marker-colors'];
    const wanted = ['printer-name', 'printer-info', CHANGED, ...markers];
    const reply = await this.ask('/', {
      operation: ipp.Operation.CupsGetPrinters,
      attributes: { 'requested-attributes': wanted.map(ipp.keyword) },
    });
    // The descriptions are read side by side, and Promise.all keeps the printers in the server's
    // order.
    const printers = reply.printers.map(async (printer) => {
      const id = textOf(printer, 'printer-name');
      return {
        id,
        name: textOf(printer, 'printer-info') || id,
        defaultConfig: {
          [CUPS_DRIVER_OPTIONS]: await this.knownDriverOptions(id, printer[CHANGED]?.[0]).catch(
            (error: Error) => {
              // The other printers are there all the same.
              console.warn(`getPrinterDriverOptions ${id}: ${error.message}`);
              // Nothing was cached for this printer, so the next poll tries its description again.
              return {};
            },
          ),
          inkLevels: JSON.stringify(markersOf(printer)),
        },
      };
    });
    return Promise.all(printers);
  }

  /** Read once for each change of the printer: its description is long. */
  private async knownDriverOptions(id: string, changed: unknown): Promise<DriverOptionMap> {
    const known = this.driverOptions.get(id);
    if (known && known.changed === changed) return known.options;
    // Taken before the request and in seconds, the unit of the server's change time.
    const readAt = Date.now() / 1000;
    const options = await this.getPrinterDriverOptions(id);
    // Its time is in whole seconds: another change may have the same one.
    if (Math.abs(readAt - Number(changed)) > 2) this.driverOptions.set(id, { changed, options });
    return options;
  }

  async getPrinterDriverOptions(id: string): Promise<DriverOptionMap> {
    // A printer without a driver has no description.
    const reply = await this.ask(pathOf(id), { operation: ipp.Operation.CupsGetDescription });
    // Latin-1 turns each byte into one character, so a description in another encoding cannot fail
    // to decode; the keywords looked for are ASCII.
    const options = readDriverOptions(reply.data.toString('latin1'));
    const papers = await readMacOSCustomPapers();
    // The user's own papers join the driver's sizes under a prefix that keeps their ids apart from
    // size names. False means that none of them is the present choice.
    const own = Object.fromEntries(papers.map((paper) => [CUPS_CUSTOM_PAPER_PREFIX + paper.id, false]));
    // Without sizes from the driver there is nothing to extend, so the user's papers are left out
    // too.
    return options.PageSize ? { ...options, PageSize: { ...options.PageSize, ...own } } : options;
  }

  forget(): void {
    this.driverOptions.clear();
  }

  /** Resolves when the system has taken the job. One that would only wait in a stopped queue is not sent. */
  async print(id: string, document: FinishedDocument): Promise<void> {
    const state = ['printer-state', 'printer-state-message', 'printer-state-reasons'];
    const reply = await this.ask(pathOf(id), {
      operation: ipp.Operation.GetPrinterAttributes,
      attributes: { 'requested-attributes': ['printer-info', CHANGED, ...state].map(ipp.keyword) },
    }).catch((error: Error) => console.info(`getPrinter ${id}: ${error.message}`));
    // A failed request has become undefined in the catch above, so it ends like a refused one: as
    // a printer not found.
    const [printer] = reply && isSuccessful(reply) ? reply.printers : [];
    if (!printer) throw new Error('Printer not found');
    const name = textOf(printer, 'printer-info') || id;
    if (printer['printer-state']?.[0] === STOPPED) {
      const reason = textOf(printer, 'printer-state-message') || textOf(printer, 'printer-state-reasons');
      throw new Error(`${name} is stopped: ${reason}`);
    }
    // The change time from this very reply decides whether the cached options still hold, so a
    // tray changed since the last poll counts for this print.
    const offered = await this.knownDriverOptions(id, printer[CHANGED]?.[0]);
    const options = printOptions(document, offered, await readMacOSCustomPapers());
    console.info(`printPDF ${id} options: ${JSON.stringify(options)}`);
    const request = {
      operation: ipp.Operation.PrintJob,
      attributes: {
        'requesting-user-name': ipp.name(userInfo().username),
        'job-name': ipp.name('Tavrel'),
        'document-format': ipp.mimeType('application/pdf'),
      },
      jobAttributes: Object.fromEntries(
        Object.entries(options).map(([option, value]) => [option, (syntaxes[option] ?? ipp.name)(value)]),
      ),
      document: document.path,
      signal: document.signal,
    };
    // One attempt: null means that the job was taken, otherwise the reason and whether the printer
    // is merely busy. The request is built once outside, so repeated attempts send the same
    // options.
    const offer = async () => {
      const reply = await this.ask(pathOf(id), request);
      if (isJobTaken(reply)) {
        console.info(`printed with id ${reply.job['job-id']?.[0]}`);
        this.taken.follow(id, reply.job, (trouble) => document.onTrouble?.(`${name} ${trouble}`));
        return null;
      }
      // It holds so many jobs and no more, until some are printed.
      const isBusy = statusName(reply) === 'client-error-not-possible' && /too many/i.test(reasonOf(reply));
      // CUPS reports a full queue with a general status, so the text is needed to tell it from
      // other refusals.
      return { reason: isBusy ? `${name} is busy` : `${name}: ${reasonOf(reply)}`, isBusy };
    };
    await offerUntilTaken(offer, document);
  }

  private ask(
    path: string,
    request: Omit<Parameters<typeof askPrinter>[0], 'to' | 'patienceMs' | 'printerUri'>,
  ) {
    // The address is worked out at each request, while the printer URI names localhost even when
    // another server is asked.
    const to = { ...serverAddress(), path };
    return askPrinter({ ...request, printerUri: `ipp://localhost${path}`, to, patienceMs: PATIENCE_MS });
  }
}

/**
 * Options arrive as strings, but IPP attributes are typed: copies "2" must go out as an integer.
 * An option without an entry here, such as MediaType, is sent as a name.
 */
const syntaxes: Readonly<Record<string, (value: string) => ReturnType<typeof ipp.name>>> = {
  copies: (value) => ipp.integer(Number(value)),
  collate: (value) => ipp.boolean(value === 'true'),
  'orientation-requested': (value) => ipp.enumeration(Number(value)),
  media: ipp.keyword,
  sides: ipp.keyword,
};

const pathOf = (printer: string): string => `/printers/${encodeURIComponent(printer)}`;

/**
 * A missing attribute gives an empty string, which lets callers fall back with ||.
 */
const textOf = (printer: AttributeValues, attribute: string): string => String(printer[attribute]?.[0] ?? '');

/** Ink, toner and the like. */
const markersOf = (printer: AttributeValues) =>
  (printer['marker-names'] ?? []).map((name, i) => ({
    name: String(name),
    level: Number(printer['marker-levels']?.[i] ?? -1),
    color: String(printer['marker-colors']?.[i] ?? 'none'),
  }));
