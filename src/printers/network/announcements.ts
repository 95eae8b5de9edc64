/** How printers call their service on the network. */
export const SERVICE_TYPES = ['_tvipp._tcp.local', '_ipp._tcp.local'] as const;

const IPP_PORT = 631;

/** A record of a multicast DNS response. Anybody on the network may have written it. */
export interface DnsRecord {
  readonly name: string;
  readonly type: string;
  /** In seconds; 0 takes the record back. */
  readonly ttl?: number;
  readonly data?: unknown;
}

export interface DnsResponse {
  readonly answers: readonly DnsRecord[];
  readonly additionals: readonly DnsRecord[];
}

/** A printer as it announces itself. */
export interface AnnouncedPrinter {
  /** Names the printer, and is the first address to try. */
  readonly url: string;
  /** Where it takes print jobs. The `url` of many is a page for people. */
  readonly jobsUrl: string;
  /** Its model, in most cases. */
  readonly name: string;
  /** What its owner calls it. */
  readonly service: string;
}

/** The printers that a response announces. Learns the addresses of their hosts. */
export const readAnnouncements = (
  response: DnsResponse,
  addresses: Map<string, string>,
): readonly AnnouncedPrinter[] => {
  const answers = response.answers.filter(isGiven);
  const records = [...answers, ...response.additionals.filter(isGiven)];
  for (const { type, name, data } of records)
    if (type === 'A' && typeof data === 'string') addresses.set(name, data);
  return servicesIn(answers).flatMap((service) => {
    const own = records.filter(({ name }) => name === service);
    const texts = own.flatMap(({ type, data }) => (type === 'TXT' ? [data].flat().map(String) : []));
    const { target, port } = (own.find(({ type }) => type === 'SRV')?.data ?? {}) as Partial<Server>;
    const hasAddress = records.some(({ type }) => type === 'A') || textOf(texts, 'address') !== undefined;
    if (!hasAddress) return [];
    const address = addresses.get(target ?? '');
    return readPrinter(service, texts, { target, port: port ?? IPP_PORT, address }) ?? [];
  });
};

interface Server {
  readonly target: string | undefined;
  readonly port: number;
  readonly address: string | undefined;
}

const isGiven = ({ ttl, data }: DnsRecord): boolean => ttl !== 0 && data !== null && data !== undefined;

/** The names of the printing services that the answers are about. */
const servicesIn = (answers: readonly DnsRecord[]): readonly string[] => {
  const names = answers.map(({ type, name, data }) => (type === 'PTR' ? String(data) : name));
  return [...new Set(names)].filter((name) => SERVICE_TYPES.some((type) => name.endsWith(`.${type}`)));
};

/** A text record holds "key=value". */
const textOf = (texts: readonly string[], key: string): string | undefined =>
  texts.find((text) => text.startsWith(`${key}=`))?.slice(key.length + 1);

const readPrinter = (
  fullName: string,
  texts: readonly string[],
  { target, port, address }: Server,
): AnnouncedPrinter | null => {
  const adminUrl = textOf(texts, 'adminurl');
  if (!adminUrl && !(target && port > 0)) {
    console.warn(`IPPClient could not create url ${target} with ${port} port`);
    return null;
  }
  const jobsUrl = `http://${address ?? target}:${port}/${(textOf(texts, 'rp') ?? 'ipp/print').replace(/^\/+/, '')}`;
  const announced = adminUrl || `http://${target}:${port}`;
  if (!/^https?:/i.test(announced) || ![announced, jobsUrl].every((url) => URL.canParse(url))) {
    console.warn(`IPPClient ignores ${fullName} at ${announced}`);
    return null;
  }
  const url = new URL(announced);
  if (address) {
    url.hostname = address;
    url.port = String(port);
  }
  if (url.href.includes('fe80::')) {
    console.error(`IPPClient skipping link-local ipv6 for ${fullName} at ${url.href}`);
    return null;
  }
  const service = fullName.replace(/\._\w+\._tcp\.local$/, '');
  const name = textOf(texts, 'ty') || textOf(texts, 'note') || service;
  return { url: url.href, jobsUrl, name, service };
};
