import { KeptMap } from '../../desktop/main/keptMap';
import { forgetOldest } from '../../lib/forgetOldest';
import type { AnnouncedPrinter } from './announcements';

/** More than any network has; who travels meets others. */
const MOST_PRINTERS = 1000;

/**
 * Designs name a printer of the network by the address that it had. The router may give it another one, and its old one to
 * another printer: what stays is the name of its service.
 */
export class KnownPrinters {
  private readonly ids: KeptMap<string>;

  /** `path`: where they are kept beyond the program's end. */
  constructor(path?: string) {
    this.ids = new KeptMap(path);
  }

  idOf({ service, url }: Pick<AnnouncedPrinter, 'service' | 'url'>): string {
    const known = this.ids.get(service);
    if (known) return known;
    const isTaken = [...this.ids.values()].includes(url);
    const id = isTaken ? `${url}#${encodeURIComponent(service)}` : url;
    this.ids.set(service, id);
    forgetOldest(this.ids, MOST_PRINTERS);
    this.ids.keep();
    return id;
  }
}
