import { join } from 'node:path';
import { downloadSheet, safeFileName } from '../../../import/main/download';
import type { Chain } from '../../../import/main/redirects';
import { getUserAgent } from '../../../lib/identity';
import { wait } from '../../../lib/promises';
import { SerialQueue } from '../../../lib/serialQueue';
import type { Values } from '../../../lib/values';
import type { AppIntegrationRecord } from '../../../model/records';
import { type Announcement, Announcements, freeName } from './announcements';
import { type ChannelCredentials, peerId } from './channel';
import { PushClient } from './pushClient';

const DOWNLOAD_DELAY_MS = 500;

/** An order that can't be fetched is tried again after these times. */
const ATTEMPTS_MS = [2000, 10_000, 30_000];
const PRESENCE_DELAY_MS = 250;

interface ChannelOwner {
  /** Whether each file is an order; otherwise it is a table in place of the one before. */
  takesOrders(): boolean;
  /** Says what the user would miss. */
  tell(text: string): void;
  setStatus(change: Partial<AppIntegrationRecord>): void;
}

/** Follows an accepted integration on its channel, and fetches the files that it announces there. */
export class IntegrationChannel {
  private readonly push: PushClient;
  private readonly browser: string;
  private readonly publisher: string;
  private readonly downloads = new SerialQueue();
  private readonly announced: Announcements;
  private readonly ending = new AbortController();
  private downloadTimer?: NodeJS.Timeout;
  private presenceTimer?: NodeJS.Timeout;

  constructor(
    credentials: ChannelCredentials,
    private readonly folder: string,
    private readonly owner: ChannelOwner,
  ) {
    this.announced = new Announcements(folder);
    this.browser = peerId(credentials.userId, 'browser');
    this.publisher = peerId(credentials.userId, 'integration');
    this.push = new PushClient(credentials, {
      onMessage: (message, publisher, timetoken) => this.receive(message as Values, publisher, timetoken),
      onPresence: (userId, isPresent) => {
        if (userId === this.browser) owner.setStatus({ ready: isPresent });
      },
      onConnection: (connected, subscribed) => {
        owner.setStatus({ connected, subscribed });
        if (subscribed) this.checkPresence();
      },
    });
  }

  start(address: string): Promise<void> {
    // What the program had no time for before it ended.
    this.fetchSoon();
    return this.push.start(address);
  }

  setState(state: unknown): void {
    this.push.setState(state);
  }

  /** Settles when nothing is written into the folder any more. */
  async stop(): Promise<void> {
    clearTimeout(this.downloadTimer);
    clearTimeout(this.presenceTimer);
    this.ending.abort(new Error('The integration was removed.'));
    this.push.stop();
    await this.downloads.add(async () => {});
  }

  /** Who left while the connection was lost is told by nobody. */
  private checkPresence(): void {
    clearTimeout(this.presenceTimer);
    this.presenceTimer = setTimeout(
      () => this.owner.setStatus({ ready: this.push.isPresent(this.browser) }),
      PRESENCE_DELAY_MS,
    );
  }

  private receive(message: Values | null, publisher: string, timetoken: string): void {
    if (message?.type !== 'DOWNLOAD') {
      console.warn(`integration: unhandled message ${JSON.stringify(message?.type)}`);
      return;
    }
    if (publisher !== this.publisher) {
      console.warn(`integration: DOWNLOAD of ${publisher} instead of ${this.publisher}`);
      return;
    }
    const { url, reference } = message;
    const announcedOn = Number(timetoken.slice(0, -4));
    if (typeof url !== 'string' || !url || !Number.isFinite(announcedOn)) {
      console.warn('integration: DOWNLOAD without a file or its time');
      return;
    }
    if (this.announced.add({ url, reference, announcedOn, timetoken })) this.fetchSoon();
  }

  private fetchSoon(): void {
    clearTimeout(this.downloadTimer);
    this.downloadTimer = setTimeout(
      () => this.downloads.add(() => this.fetchWaiting()),
      this.owner.takesOrders() ? 0 : DOWNLOAD_DELAY_MS,
    );
  }

  private async fetchWaiting(): Promise<void> {
    for (;;) {
      const isOrder = this.owner.takesOrders();
      const next = this.announced.next(!isOrder);
      if (!next) return;
      const name = await this.download(next, isOrder);
      // The program may have ended meanwhile, and fetches it when it starts again.
      if (this.ending.signal.aborted) return;
      this.announced.end(next, isOrder ? name : undefined);
    }
  }

  /** Gives the file's name, and nothing once it is given up. */
  private async download(
    { url, reference, announcedOn }: Announcement,
    isOrder: boolean,
  ): Promise<string | undefined> {
    const { signal } = this.ending;
    for (const pause of [...(isOrder ? ATTEMPTS_MS : []), null]) {
      try {
        const name = await downloadSheet(this.folder, url, getUserAgent(), {
          // Orders often have one name: none may take the place of another.
          nameOf: (chain) => {
            const own = quotedName(chain);
            return own && isOrder ? freeName(this.folder, own) : own;
          },
          ending: signal,
        });
        const filePath = join(this.folder, name);
        this.owner.setStatus({ downloadedOn: announcedOn, filePath, client: { reference } });
        return name;
      } catch (error) {
        const { message } = error as Error;
        console.error(`integration download: ${message}`);
        if (signal.aborted) return undefined;
        if (pause !== null) await wait(pause);
        else if (isOrder)
          this.owner.tell(
            `An order of ${new Date(announcedOn).toLocaleString()} could not be fetched, and does not print. ${message}`,
          );
      }
    }
    return undefined;
  }
}

const quotedName = ({ responses }: Chain): string | null => {
  const header = responses.at(-1)?.headers.get('Content-Disposition') ?? '';
  return safeFileName(/"(.*)"/.exec(header)?.[1]) || null;
};
