import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { forgetOldest } from '../../lib/forgetOldest';
import type { AnnouncedPrinter } from './announcements';

/** More than any network has; who travels meets others. */
const MOST_PRINTERS = 1000;

/**
 * Designs name a printer of the network by the address that it had. The router may give it another one, and its old one to
 * another printer: what stays is the name of its service.
 */
export class KnownPrinters {
  private readonly ids = new Map<string, string>();

  /** `path`: where they are kept beyond the program's end. */
  constructor(private readonly path?: string) {
    if (!path) return;
    try {
      for (const [service, id] of Object.entries(JSON.parse(readFileSync(path, 'utf8'))))
        this.ids.set(service, String(id));
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') console.warn(`KnownPrinters: ${error}`);
    }
  }

  idOf({ service, url }: Pick<AnnouncedPrinter, 'service' | 'url'>): string {
    const known = this.ids.get(service);
    if (known) return known;
    const isTaken = [...this.ids.values()].includes(url);
    const id = isTaken ? `${url}#${encodeURIComponent(service)}` : url;
    this.ids.set(service, id);
    forgetOldest(this.ids, MOST_PRINTERS);
    this.keep();
    return id;
  }

  private keep(): void {
    if (!this.path) return;
    try {
      writeFileSync(`${this.path}.new`, JSON.stringify(Object.fromEntries(this.ids)));
      renameSync(`${this.path}.new`, this.path);
    } catch (error) {
      console.warn(`KnownPrinters: ${error}`);
    }
  }
}
