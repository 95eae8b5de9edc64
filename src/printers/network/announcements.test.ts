/*
 * Feeds readAnnouncements with DNS records made by hand and compares the printers that it returns.
 * In the table, a service's three records are the answers and its host's address, where there is
 * one, is an additional. The last test puts two services into one response.
 */
import { expect, test, vi } from 'vitest';
import { type DnsRecord, readAnnouncements } from './announcements';

vi.spyOn(console, 'warn').mockImplementation(() => {});
vi.spyOn(console, 'error').mockImplementation(() => {});

interface Printer {
  readonly service?: string;
  readonly texts?: readonly string[];
  readonly port?: number;
  readonly ttl?: number;
}

/**
 * The ttl goes into these three records but not into the address, so a ttl of 0 takes back the
 * service alone. A port of 0 stays 0, since a default replaces only undefined.
 */
const records = ({ service = 'Office', texts = [], port = 631, ttl = 120 }: Printer): DnsRecord[] => {
  const name = `${service}._ipp._tcp.local`;
  return [
    { name: '_ipp._tcp.local', type: 'PTR', ttl, data: name },
    { name, type: 'TXT', ttl, data: texts.map((text) => Buffer.from(text)) },
    { name, type: 'SRV', ttl, data: { port, target: `${service}.local` } },
  ];
};

const address = (host: string, data: string): DnsRecord => ({ name: `${host}.local`, type: 'A', data });
const own = address('Office', '10.0.0.5');

test.each<[string, Printer, readonly DnsRecord[], unknown]>([
  [
    'an address of its own',
    { texts: ['ty=Brand 5', 'rp=ipp/labels'] },
    [own],
    [{ url: 'http://10.0.0.5:631/', jobsUrl: 'http://10.0.0.5:631/ipp/labels', name: 'Brand 5' }],
  ],
  [
    'a page for people',
    { texts: ['adminurl=https://Office.local/#a=b', 'note=Desk'], port: 8631 },
    [own],
    [{ url: 'https://10.0.0.5:8631/#a=b', jobsUrl: 'http://10.0.0.5:8631/ipp/print', name: 'Desk' }],
  ],
  ['no name', {}, [own], [{ name: 'Office', service: 'Office' }]],
  ['no address', { texts: ['ty=Brand 5'] }, [], []],
  ['no port', { port: 0 }, [own], []],
  ['an address that is none', { texts: ['adminurl=http://['] }, [own], []],
  ['a page that is a file', { texts: ['adminurl=file:///etc/passwd'] }, [own], []],
  ['a goodbye', { ttl: 0 }, [own], []],
])('A printer that announces %s', (_, printer, additionals, expected) => {
  // Only the fields that a row names are compared, but the array's length counts too: an empty
  // array demands that no printer comes out. The new Map keeps addresses of one row out of the
  // next.
  expect(readAnnouncements({ answers: records(printer), additionals }, new Map())).toMatchObject(
    expected as object[],
  );
});

test('One computer announces all of its printers at once', () => {
  // The model is the same for both, so each page must get the address of its own host.
  const answers = [
    ...records({ service: 'A', texts: ['ty=Brand 5', 'adminurl=http://A.local/a'] }),
    ...records({ service: 'B', texts: ['ty=Brand 5', 'adminurl=http://B.local/b'] }),
  ];
  const additionals = [address('A', '10.0.0.1'), address('B', '10.0.0.2')];
  const printers = readAnnouncements({ answers, additionals }, new Map());
  expect(printers.map(({ url }) => url)).toEqual(['http://10.0.0.1:631/a', 'http://10.0.0.2:631/b']);
});
