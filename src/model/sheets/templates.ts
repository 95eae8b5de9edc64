/*
 * Holds the table of known label sheets, each with its page, its label and the number of labels it
 * should carry. Small builder functions turn one table row into a template, starting from a blank
 * page and laying margins and gaps over it. The exact inches matter beyond choosing a sheet:
 * `exactLayout` compares a metric job with these rows and takes over the measures of the first one
 * that is near enough. Where two rows could match the same job, their order decides.
 */
import type { SheetGeometry, SheetLabelSize } from './geometry';
import { DefaultSheetA4, DefaultSheetLetter } from './pageSizes';

export interface SheetMaker {
  readonly name: string;
}
export const Avery: SheetMaker = { name: 'Avery' };
/**
 * Stands for sheets whose ids are descriptive words, such as "Plant-Tags", instead of product
 * numbers.
 */
export const Generic: SheetMaker = { name: 'Generic' };

/** One label sheet that makers sell, under one or more of their product numbers. */
export interface SheetTemplate {
  /**
   * Products with the same geometry share one template, so an id is not a template of its own.
   */
  readonly skus: readonly { readonly id: string; readonly mfg: SheetMaker }[];
  /** One of `AllKinds`. */
  readonly name: string;
  /** Labels per sheet as the maker counts them. */
  readonly count: number;
  /**
   * When a metric job matches, this page replaces the job's own, except for the scale, which stays
   * the job's.
   */
  readonly sheet: SheetGeometry;
  readonly label: SheetLabelSize;
}

/** A page and the label on it. */
export type SheetLayout = Pick<SheetTemplate, 'sheet' | 'label'>;

/**
 * These texts serve both as template names and as entries of `AllKinds`. Both are typed as plain
 * strings, so the compiler doesn't notice a kind that is missing from the list.
 */
export const AddressKind = 'Address';
export const HorticultureKind = 'Horticulture Tags';
export const BiomedicalKind = 'Biological and Medical';
export const ReturnAddressKind = 'Return Address';
export const BadgeKind = 'Badge';
export const BusinessCardKind = 'Business Card';
export const FileFolderKind = 'File Folder';
export const RoundKind = 'Round';
export const SquareKind = 'Square';
export const ShippingKind = 'Shipping';

/** In the order of the picker. */
export const AllKinds: readonly string[] = [
  AddressKind,
  HorticultureKind,
  BiomedicalKind,
  ReturnAddressKind,
  BadgeKind,
  BusinessCardKind,
  FileFolderKind,
  RoundKind,
  SquareKind,
  ShippingKind,
];

/** Top and left margin, gap between columns, gap between rows. */
type Distances = readonly [top: number, left: number, columns: number, rows: number];

/**
 * The right and bottom margins stay those of the page, 0 here, so the fit uses the small tolerance
 * of 0.005 where the opposite margin is above 0. `count` is stated, not computed. For "Spot-Tags"
 * the width gives (2 - 0.3 + 0.005 + 0.35) / 0.85 = 2.4, so 2 columns; 2 rows likewise make 4.
 */
const template = (
  name: string,
  count: number,
  mfg: SheetMaker,
  ids: readonly string[],
  page: SheetGeometry,
  [marginTop, marginLeft, colSpacing, rowSpacing]: Distances,
  label: SheetLabelSize,
): SheetTemplate => ({
  skus: ids.map((id) => ({ id, mfg })),
  name,
  count,
  sheet: { ...page, marginTop, marginLeft, colSpacing, rowSpacing },
  label,
});

/**
 * For sheets that are neither letter nor A4; only the size differs from a blank letter page. A
 * page 2.1 wide holds two 1-inch labels with their gap of 0.1 exactly.
 */
const page = (width: number, height: number): SheetGeometry => ({ ...DefaultSheetLetter, width, height });

/**
 * Leaves `rotate` out; a label that is laid out turned adds it when its row is built.
 */
const label = (width: number, height: number, roundness: number): SheetLabelSize => ({
  width,
  height,
  roundness,
});

const letter = DefaultSheetLetter;
const a4 = DefaultSheetA4;

/**
 * Named because it is used twice, as the default layout and as a row of the table. The gap of
 * 0.1496 keeps it apart from the similar row with 0.118: they differ by 0.0316 inches, far more
 * than the 0.002 that `exactLayout` allows for rounding.
 */
const addressSheet = template(
  AddressKind,
  30,
  Avery,
  ['5160', '8160'],
  letter,
  [0.512, 0.167, 0.1496, 0],
  label(2.625, 1, 0.07),
);

/** The page layout of a new design that prints on sheets. */
export const DefaultLoadingSheetLabel: SheetLayout = { sheet: addressSheet.sheet, label: addressSheet.label };

// biome-ignore format: a table reads by its columns
export const AllSheets: readonly SheetTemplate[] = [
  template(SquareKind, 2, Generic, ['Simple-Squares'], page(2.1, 1), [0, 0, 0.1, 0], label(1, 1, 0)),
  template(HorticultureKind, 4, Generic, ['Plant-Tags'], page(4, 10), [0, 0, 0, 0], { ...label(1, 10, 0), rotate: true }),
  template(BiomedicalKind, 4, Generic, ['Spot-Tags'], page(2, 2), [0.3, 0.3, 0.35, 0.34], label(0.5, 0.5, 1)),
  template(ShippingKind, 2, Avery, ['18126', '5126', '8126'], letter, [0, 0, 0, 0], label(8.5, 5.5, 0)),
  template(ShippingKind, 6, Avery, ['15264', '5164'], letter, [0.492, 0.158, 0.197, 0], label(4, 3.333, 0.05)),
  template(BadgeKind, 6, Avery, ['5392'], letter, [1.004, 0.236, 0, 0], label(4, 3, 0)),
  template(BadgeKind, 8, Avery, ['25395'], letter, [0.571, 0.67, 0.374, 0.158], label(3.375, 2.333, 0.05)),
  template(BusinessCardKind, 8, Avery, ['C32015-25'], a4, [1.22, 0.67, 0.276, 0.236], label(3.346, 2.126, 0.05)),
  template(BadgeKind, 8, Avery, ['5390'], letter, [1.043, 0.748, 0, 0], label(3.5, 2.25, 0)),
  template(ShippingKind, 10, Avery, ['6427'], letter, [0.492, 0.158, 0.197, 0], label(4, 2, 0.05)),
  template(AddressKind, 10, Avery, ['5163'], letter, [0.512, 0.138, 0.158, 0], label(4, 2, 0.05)),
  template(RoundKind, 12, Avery, ['22807', '22825', '22817'], letter, [0.63, 0.63, 0.63, 0.583], label(2, 2, 1)),
  template(SquareKind, 12, Avery, ['22816'], letter, [0.63, 0.63, 0.61, 0.581], label(2, 2, 0)),
  template(AddressKind, 14, Avery, ['5162', '8162', '18262'], letter, [0.827, 0.157, 0.189, 0], label(4, 1.333, 0)),
  template(AddressKind, 20, Avery, ['5261'], letter, [0.512, 0.158, 0.158, 0], label(4, 1, 0.07)),
  template(RoundKind, 24, Avery, ['5293'], letter, [0.532, 0.394, 0.374, 0.03], label(1.666, 1.666, 1)),
  template(FileFolderKind, 30, Avery, ['5366'], letter, [0.512, 0.522, 0.571, 0], label(3.438, 0.666, 0.04)),
  addressSheet,
  template(AddressKind, 30, Avery, ['5160 (Target)'], letter, [0.512, 0.167, 0.118, 0], label(2.625, 1, 0)),
  template(ReturnAddressKind, 60, Avery, ['18294', '5195', '8195'], letter, [0.551, 0.305, 0.295, 0], label(1.75, 0.654, 0.075)),
  template(ReturnAddressKind, 80, Avery, ['5267', '5167'], letter, [0.512, 0.305, 0.305, 0], label(1.75, 0.5, 0.03)),
];
