import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { networkInterfaces } from 'node:os';
import multicastDns from 'multicast-dns';
import { isEqual } from '../../lib/values';
import type { DnsResponse } from './announcements';

/** After a sleep or another fault of the network, a socket may hear nothing any more. */
const LONGEST_USE_MS = 60_000;

/** Asks the devices on all networks of this computer for their services, and hears what they tell by themselves. */
export class NetworkBrowser {
  private networks: readonly string[] = [];
  private listener: ReturnType<typeof listen> | null = null;

  constructor(
    private readonly serviceTypes: readonly string[],
    private readonly onResponse: (response: DnsResponse) => void,
  ) {}

  async ask(): Promise<void> {
    const networks = ownAddresses();
    const isOld = Date.now() - (this.listener?.since ?? 0) > LONGEST_USE_MS;
    if (isOld || !isEqual(networks, this.networks)) this.end();
    this.networks = networks;
    this.listener ??= listen(this.onResponse);
    const { socket, mdns, ready } = this.listener;
    try {
      await ready;
      const questions = this.serviceTypes.map((name) => ({ name, type: 'PTR' as const }));
      for (const address of networks) {
        socket.setMulticastInterface(address);
        await new Promise((sent) => mdns.query(questions, sent));
      }
    } catch (error) {
      this.end();
      throw error;
    }
  }

  end(): void {
    this.listener?.mdns.destroy();
    this.listener = null;
  }
}

const listen = (onResponse: (response: DnsResponse) => void) => {
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  const mdns = multicastDns({ socket });
  mdns.on('response', ({ answers, additionals }) => onResponse({ answers, additionals }));
  const ready = once(mdns, 'ready');
  // Broken messages of other devices, and what `ready` tells.
  for (const event of ['warning', 'error'] as const) mdns.on(event, () => {});
  return { socket, mdns, ready, since: Date.now() };
};

/** One address of each network interface. */
const ownAddresses = (): readonly string[] =>
  Object.values(networkInterfaces()).flatMap(
    (addresses) => addresses?.find(({ family }) => family === 'IPv4')?.address ?? [],
  );
