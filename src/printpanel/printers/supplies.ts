// Ink, toner and other supplies of a system printer, as its driver reports them.

export interface Supply {
  readonly name: string;
  /** In percent; below 0 when it isn't known. */
  readonly level: number;
  /** A colour for a style sheet, or "none". */
  readonly color?: string;
}

export const LOW_INK_THRESHOLD = 10;

export const isLow = ({ level }: Supply): boolean => level >= 0 && level <= LOW_INK_THRESHOLD;

export const hasLowInk = (supplies: readonly Supply[] | null | undefined): boolean =>
  supplies?.some(isLow) ?? false;

/** The supplies in a printer's `inkLevels`; none when that holds anything else than a list of them. */
export const readSupplies = (inkLevels: unknown): readonly Supply[] => {
  if (typeof inkLevels !== 'string' || inkLevels.length <= 2) return [];
  try {
    const supplies: unknown = JSON.parse(inkLevels);
    return Array.isArray(supplies) ? supplies.filter(isSupply) : [];
  } catch {
    return [];
  }
};

const isSupply = (value: Partial<Supply> | null): value is Supply =>
  typeof value?.name === 'string' && typeof value.level === 'number';

/** "Matte Black Cartridge" is Black. */
export const cleanMarkerName = (name: string): string =>
  name
    .replace(/^matte\s*/i, '')
    .replace(/^photo\s*/i, '')
    .replace(/\s*cartridge$/i, '')
    .replace(/\s*kit$/i, '')
    .trim();
