/*
 * Keeps one record of the update's state and hands it to the surroundings at every change. A check
 * at construction reads the list of releases and remembers a newer one; a download fetches that
 * one, and progress 100 marks it as ready to install. The abort controller stands for the running
 * download: while it is set, neither a check nor a second download begins. Cancelling clears it at
 * once, but the next fetch still waits for the old one to finish.
 */
import { fileFailure } from '../../../desktop/main/fileFailure';
import { readWeb } from '../../../desktop/main/readWeb';
import { getVersionDevSafe } from '../../../lib/identity';
import { wait } from '../../../lib/promises';
import { OtaStateRecord } from '../../../model/records';
import { fetchRelease, type Installation, isFetched } from './installation';
import { compareVersions, newestRelease, type Release } from './release';

/** The windows show a finished download for a moment before they offer to install it. */
const READY_MS = 5000;

interface Surroundings {
  /** Null when this program can't be replaced. */
  readonly installation: Installation | null;
  /** Of the list of releases; empty when nobody wants updates. */
  readonly address: string;
  readonly onChange: (record: OtaStateRecord) => void;
  readonly onError: (message: string) => void;
}

/** Looks for a newer release once; whatever follows, the user asks for. */
export class OtaUpdater {
  record = OtaStateRecord({ currentVersion: getVersionDevSafe() });
  private latest: Release | null = null;
  private cancellation: AbortController | null = null;
  /** A cancelled download cleans up before the next one begins. */
  private fetching: Promise<void> = Promise.resolve();

  constructor(private readonly surroundings: Surroundings) {
    const { installation, address } = surroundings;
    // Must come before the check below, which reads `enabled` from the record and would otherwise
    // do nothing.
    this.change({ enabled: Boolean(installation && address) });
    console.info(`OtaUpdater ${this.disabled ? 'disabled' : 'enabled'}`);
    void this.checkForUpdates();
  }

  get disabled(): boolean {
    return !this.record.enabled;
  }

  /** The release that can be installed now. */
  get ready(): string | null {
    return this.record.progress === 100 ? this.record.latestVersion : null;
  }

  async checkForUpdates(): Promise<void> {
    const { installation, address } = this.surroundings;
    if (this.disabled || !installation || this.record.checkingForOta || this.cancellation || this.ready)
      return;
    this.change({ checkingForOta: true });
    try {
      const list = JSON.parse((await readWeb(address)).toString());
      const newest = newestRelease(list, installation.key);
      const isNewer = newest !== null && compareVersions(newest.version, getVersionDevSafe()) > 0;
      // Without a newer release this is null, which makes `download` return at once.
      this.latest = isNewer ? newest : null;
      this.change({
        updateAvailable: isNewer,
        latestVersion: isNewer ? newest.version : getVersionDevSafe(),
        checkTimestamp: Date.now(),
        progress: isNewer && isFetched(installation, newest.version) ? 100 : 0,
      });
    } catch (error) {
      console.error('checkForUpdates error:', error);
      // Who is offline knows it.
      if (!isNetworkFailure(error)) this.surroundings.onError((error as Error).message);
    } finally {
      this.change({ checkingForOta: false });
    }
  }

  async download(): Promise<void> {
    const { installation, address } = this.surroundings;
    if (this.disabled || !installation || !this.latest || this.ready) return;
    if (this.cancellation) {
      console.warn('already downloading');
      return;
    }
    const cancellation = new AbortController();
    this.cancellation = cancellation;
    const { signal } = cancellation;
    const release = this.latest;
    // Keeps the number between 1 and 99: 0 shows as 1, 37.8 as 37 and 100 as 99. Since 100 alone
    // means ready, nothing can be installed while the fetch is still unpacking or testing.
    // Unchanged numbers are not sent, which spares the windows a message for every chunk.
    const progress = (percent: number) => {
      // Only what is unpacked and tested is complete.
      const shown = Math.min(99, Math.max(1, Math.floor(percent)));
      if (!signal.aborted && shown !== this.record.progress) this.change({ progress: shown });
    };
    try {
      progress(0);
      // The earlier fetch's failure is swallowed here because its own call has dealt with it;
      // otherwise it would stop this one.
      this.fetching = this.fetching
        .catch(() => {})
        .then(() => fetchRelease(installation, release, address, signal, progress));
      await this.fetching;
      // The download can still be cancelled during this wait. Progress then stays at 0, although
      // the release's folder is already in place.
      await wait(READY_MS);
      if (!signal.aborted) this.change({ progress: 100 });
    } catch (error) {
      // `cancel` has already reset the record, and a newer download may be using it by now.
      if (signal.aborted) return;
      console.error('download error:', error);
      this.change({ progress: 0 });
      this.surroundings.onError(
        isNetworkFailure(error)
          ? 'The connection was lost. Download the new version again.'
          : fileFailure(error as Error, installation.folder).message,
      );
    } finally {
      // After a cancel and a new start the field belongs to the newer download, which this older
      // one must not clear.
      if (this.cancellation === cancellation) this.cancellation = null;
    }
  }

  cancel(): void {
    if (!this.cancellation) {
      console.warn('no cancellationToken');
      return;
    }
    this.cancellation.abort();
    this.cancellation = null;
    this.change({ progress: 0, checkingForOta: false });
  }

  private change(changes: Partial<OtaStateRecord>): void {
    // Makes a new object each time, so a record handed out earlier does not change afterwards.
    this.record = { ...this.record, ...changes };
    console.info('OtaUpdater sending record:', JSON.stringify(this.record));
    this.surroundings.onChange(this.record);
  }
}

/** Nothing but the way to the server was at fault. */
const isNetworkFailure = (error: unknown): boolean => {
  const { name, message } = error as Error;
  // The message is checked too, because a TypeError may just as well come from a mistake in the
  // program.
  return name === 'TimeoutError' || (name === 'TypeError' && /fetch failed|terminated/.test(message));
};
