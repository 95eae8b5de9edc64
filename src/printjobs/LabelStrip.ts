import { finishPicture } from './finishPicture';
import type { Treatment } from './treatment';

/** So many dots are finished at a time: more would only take memory. */
const MOST_DOTS = 2_000_000;
/** In dots. Browsers read no longer picture quickly. */
const LONGEST_SIDE = 32_000;

export interface StripSize {
  readonly width: number;
  readonly height: number;
}

/** The finished dots of some labels, one below the other, and the size of each. */
export interface StripDots extends StripSize {
  readonly dots: Uint8Array;
}

/** Small labels of one size, one below the other on one picture: each by itself takes longer to be finished than drawn. */
export class LabelStrip {
  private readonly context: OffscreenCanvasRenderingContext2D;
  private readonly room: number;
  private count = 0;
  private finished: Promise<StripDots> | null = null;

  constructor(
    private readonly size: StripSize,
    private readonly treatment: Treatment,
  ) {
    const { width, height } = size;
    this.room = Math.max(
      1,
      Math.min(Math.floor(MOST_DOTS / (width * height)), Math.floor(LONGEST_SIDE / height)),
    );
    const canvas = new OffscreenCanvas(width, height * this.room);
    this.context = canvas.getContext('2d', { willReadFrequently: true })!;
  }

  get isFull(): boolean {
    return this.count === this.room || this.finished !== null;
  }

  take(label: HTMLCanvasElement): void {
    this.context.drawImage(label, 0, this.count * this.size.height);
    this.count++;
    if (this.isFull) void this.finish().catch(() => {});
  }

  /** It takes no more labels. */
  finish(): Promise<StripDots> {
    this.finished ??= this.finishOnce();
    return this.finished;
  }

  private async finishOnce(): Promise<StripDots> {
    const { context, count, treatment, size } = this;
    const picture = context.canvas.transferToImageBitmap();
    const strip = { count, height: size.height };
    const { width, height, dots } = await finishPicture({ picture, treatment, isStored: false, strip });
    return { width, height, dots: dots! };
  }
}
