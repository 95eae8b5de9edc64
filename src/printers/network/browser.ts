import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { networkInterfaces } from 'node:os';
import multicastDns from 'multicast-dns';
import { isEqual } from '../../lib/values';
import type { DnsResponse } from './announcements';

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
    // A socket hears nothing from a network that came after it.
    if (!isEqual(networks, this.networks)) this.end();
    this.networks = networks;
    this.listener ??= listen(this.onResponse);
    const { socket, mdns, ready } = this.listener;
    await ready;
    const questions = this.serviceTypes.map((name) => ({ name, type: 'PTR' as const }));
    for (const address of networks) {
      socket.setMulticastInterface(address);
      await new Promise((sent) => mdns.query(questions, sent));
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
  mdns.on('warning', (error) => console.warn(`NetworkBrowser: ${error.message}`));
  const ready = once(mdns, 'ready');
  return { socket, mdns, ready };
};

/** One address of each network interface. */
const ownAddresses = (): readonly string[] =>
  Object.values(networkInterfaces()).flatMap(
    (addresses) => addresses?.find(({ family }) => family === 'IPv4')?.address ?? [],
  );
