import { join } from 'node:path';
import { downloadSheet, safeFileName } from '../../../import/main/download';
import type { Chain } from '../../../import/main/redirects';
import { getUserAgent } from '../../../lib/identity';
import { SerialQueue } from '../../../lib/serialQueue';
import type { Values } from '../../../lib/values';
import type { AppIntegrationRecord } from '../../../model/records';
import { type ChannelCredentials, peerId } from './channel';
import { PushClient } from './pushClient';

const DOWNLOAD_DELAY_MS = 500;
const PRESENCE_DELAY_MS = 250;

export interface ChannelOwner {
  /** When the file that we have was announced. */
  downloadedOn(): number;
  setStatus(change: Partial<AppIntegrationRecord>): void;
}

interface Announcement {
  readonly url: string;
  readonly reference: Values;
  readonly announcedOn: number;
}

/** Follows an accepted integration on its channel, and fetches the files that it announces there. */
export class IntegrationChannel {
  private readonly push: PushClient;
  private readonly browser: string;
  private readonly publisher: string;
  private readonly downloads = new SerialQueue();
  private readonly ending = new AbortController();
  private downloadTimer?: NodeJS.Timeout;
  private presenceTimer?: NodeJS.Timeout;

  constructor(
    credentials: ChannelCredentials,
    private readonly folder: string,
    private readonly owner: ChannelOwner,
  ) {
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
    // Of several files in a row only the last one counts.
    clearTimeout(this.downloadTimer);
    this.downloadTimer = setTimeout(
      () => this.downloads.add(() => this.download({ url, reference, announcedOn })),
      DOWNLOAD_DELAY_MS,
    );
  }

  private async download({ url, reference, announcedOn }: Announcement): Promise<void> {
    // After a lost connection the service may announce again what we have.
    if (announcedOn <= this.owner.downloadedOn()) return;
    const { signal } = this.ending;
    try {
      const name = await downloadSheet(this.folder, url, getUserAgent(), {
        nameOf: quotedName,
        ending: signal,
      });
      const filePath = join(this.folder, name);
      this.owner.setStatus({ downloadedOn: announcedOn, filePath, client: { reference } });
    } catch (error) {
      console.error(`integration download: ${(error as Error).message}`);
    }
  }
}

const quotedName = ({ responses }: Chain): string | null => {
  const header = responses.at(-1)?.headers.get('Content-Disposition') ?? '';
  return safeFileName(/"(.*)"/.exec(header)?.[1]) || null;
};
