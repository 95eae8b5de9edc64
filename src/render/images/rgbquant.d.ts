declare module 'rgbquant' {
  interface Options {
    readonly colors?: number;
    /** 2: a colour counts where enough pixels of a region have it. */
    readonly method?: 1 | 2;
    readonly boxSize?: readonly [number, number];
    readonly boxPxls?: number;
    readonly reIndex?: boolean;
  }

  export default class RgbQuant {
    constructor(options?: Options);
    sample(
      image: HTMLImageElement | HTMLCanvasElement | CanvasRenderingContext2D | ImageData | Uint32Array,
      width?: number,
    ): void;
    /** With `tuples` on, a list of red, green and blue. `noSort` keeps the quantiser's own order. */
    palette(tuples: true, noSort?: boolean): [number, number, number][];
  }
}
