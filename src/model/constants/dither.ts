/** One way to turn greys into dots. `family`: 0 threshold, 1 ordered patterns, 2 error diffusion, 3 random. */
export interface DitherKind {
  /**
   * Key of DitherKindMap, so it must be unique within DitherKinds; a repeated id would replace the
   * earlier kind in the map.
   */
  readonly id: string;
  readonly name: string;
  readonly family: number;
  /**
   * Tells kinds apart only within their family, so the two numbers must be read together: 0 is
   * Floyd-Steinberg in family 2 but Ordered in family 1. It doesn't follow the order of the menus
   * either: Sierra 2 has 5 and stands before Sierra 3 with 4.
   */
  readonly subtype: number;
  /**
   * Set, like the description, only for Threshold and Floyd-Steinberg; readers must expect
   * undefined for the others.
   */
  readonly icon?: string;
  readonly description?: string;
}

export const DITHER_KIND_THRESHOLD = 'DITHER_KIND_THRESHOLD';
export const DITHER_KIND_FS = 'DITHER_KIND_FS';
export const DITHER_KIND_ORDERED = 'DITHER_KIND_ORDERED';
export const DITHER_KIND_HALFTONE = 'DITHER_KIND_HALFTONE';
export const DITHER_KIND_RANDOM = 'DITHER_KIND_RANDOM';
export const DITHER_KIND_JJN = 'DITHER_KIND_JJN';
export const DITHER_KIND_STUCKI = 'DITHER_KIND_STUCKI';
export const DITHER_KIND_BURKES = 'DITHER_KIND_BURKES';
export const DITHER_KIND_SIERRA2 = 'DITHER_KIND_SIERRA2';
export const DITHER_KIND_SIERRA3 = 'DITHER_KIND_SIERRA3';
export const DITHER_KIND_SIERRALITE = 'DITHER_KIND_SIERRALITE';
export const DITHER_KIND_ATKINSON = 'DITHER_KIND_ATKINSON';
/** Written by older versions; means the threshold. */
export const DITHER_KIND_NONE = 'DITHER_KIND_NONE';

export const DITHER_KIND_PRINT_DEFAULT = DITHER_KIND_THRESHOLD;
export const DITHER_KIND_IMAGE_DEFAULT = DITHER_KIND_FS;

/** In the order of the menus. */
export const DitherKinds: readonly DitherKind[] = [
  {
    id: DITHER_KIND_THRESHOLD,
    name: 'Threshold',
    family: 0,
    subtype: 0,
    icon: 'font',
    description: 'Use with text or one color images.',
  },
  {
    id: DITHER_KIND_FS,
    name: 'Floyd-Steinberg',
    family: 2,
    subtype: 0,
    icon: 'image',
    description: 'Use with color or complex images.',
  },
  { id: DITHER_KIND_ORDERED, name: 'Ordered', family: 1, subtype: 0 },
  { id: DITHER_KIND_HALFTONE, name: 'Halftone', family: 1, subtype: 1 },
  { id: DITHER_KIND_RANDOM, name: 'Random', family: 3, subtype: 0 },
  { id: DITHER_KIND_JJN, name: 'JJN', family: 2, subtype: 1 },
  { id: DITHER_KIND_STUCKI, name: 'Stucki', family: 2, subtype: 2 },
  { id: DITHER_KIND_BURKES, name: 'Burkes', family: 2, subtype: 3 },
  { id: DITHER_KIND_SIERRA2, name: 'Sierra 2', family: 2, subtype: 5 },
  { id: DITHER_KIND_SIERRA3, name: 'Sierra 3', family: 2, subtype: 4 },
  { id: DITHER_KIND_SIERRALITE, name: 'Sierra Lite', family: 2, subtype: 6 },
  { id: DITHER_KIND_ATKINSON, name: 'Atkinson', family: 2, subtype: 7 },
];

/**
 * Finds a kind by its id; an unknown id gives undefined. The old id is added here and not to
 * DitherKinds, which keeps it out of the menus. It points to the first entry of that list, so
 * Threshold must stay first. Looking up DITHER_KIND_NONE returns a kind whose own id is
 * DITHER_KIND_THRESHOLD.
 */
export const DitherKindMap: ReadonlyMap<string, DitherKind> = new Map([
  ...DitherKinds.map((kind): [string, DitherKind] => [kind.id, kind]),
  [DITHER_KIND_NONE, DitherKinds[0]!],
]);

export const DitherDescription = 'Dithering is the black/white dot pattern used to optimize imported images.';
