/*
 * Moves what a readable stream has buffered into a newly created file, at offsets it counts
 * itself. Bytes that a short or failed write leaves over stay in `rest` and go first at the next
 * write. `finish` must find the stream ended before it closes the file; `remove` closes and
 * deletes.
 */
import { type FileHandle, open, rm } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { setImmediate } from 'node:timers/promises';
import { fileFailure } from '../../desktop/main/fileFailure';

/** The file of a document that is being made. What a full disk doesn't take goes in with the next attempt. */
export class DocumentFile {
  private rest: Uint8Array | null = null;
  private length = 0;

  private constructor(
    readonly path: string,
    private readonly file: FileHandle,
    private readonly content: Readable,
  ) {}

  static async create(path: string, content: Readable): Promise<DocumentFile> {
    const file = await open(path, 'wx').catch((error) => Promise.reject(fileFailure(error, path)));
    return new DocumentFile(path, file, content);
  }

  /** What waits to be written. */
  get pendingBytes(): number {
    return this.content.readableLength + (this.rest?.length ?? 0);
  }

  /** Writes all that the document holds by now. */
  async write(): Promise<void> {
    try {
      for (;;) {
        this.rest ??= this.content.read() as Uint8Array | null;
        if (!this.rest) return;
        const { bytesWritten } = await this.file.write(this.rest, 0, this.rest.length, this.length);
        this.length += bytesWritten;
        // Of 10 bytes with 4 written, the last 6 stay for the next round. If the write throws,
        // `rest` and `length` are unchanged, so another call repeats it at the same offset.
        this.rest = bytesWritten < this.rest.length ? this.rest.subarray(bytesWritten) : null;
      }
    } catch (error) {
      throw fileFailure(error as Error, this.path);
    }
  }

  async finish(): Promise<void> {
    await this.write();
    // The stream reports its end only in a later tick than its last read.
    await setImmediate();
    if (!this.content.readableEnded) throw new Error('The document could not be completed');
    await this.file.close();
  }

  async remove(): Promise<void> {
    try {
      await this.file.close();
      await rm(this.path, { force: true });
    } catch (error) {
      console.warn(`DocumentFile: ${(error as Error).message}`);
    }
  }
}
