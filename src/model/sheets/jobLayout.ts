import { MM_IN_INCHES } from '../constants';
import type { PrintJobRecord } from '../records';
import { labelDotsToSizeInches, type SheetGeometry, sheetFromPrinterConfig } from './geometry';
import { AllSheets, type SheetTemplate } from './templates';

/** A page and the size of the labels on it, in inches. */
export interface JobLayout {
  readonly sheet: SheetGeometry;
  readonly label: { readonly width: number; readonly height: number };
}

type SheetJob = Pick<PrintJobRecord, 'config' | 'labelSize' | 'imageWidth' | 'imageHeight'>;

/** Where a job's label goes, whose picture has so many dots an inch; null when its settings give no usable page. */
export const jobLayout = (job: SheetJob, dpi: number): JobLayout | null => {
  const { config, labelSize, imageWidth, imageHeight } = job;
  const sheet = sheetFromPrinterConfig(config);
  if (!sheet) return null;
  const layout = { sheet, label: labelSize ?? labelDotsToSizeInches(imageWidth, imageHeight, dpi) };
  return config.metric ? exactLayout(layout) : layout;
};

/** Metric designs keep a template's measures to a tenth of a millimetre, which would add up from label to label. */
export const exactLayout = (layout: JobLayout): JobLayout => {
  const template = AllSheets.find((known) => isRounded(known, layout));
  if (!template) return layout;
  return { sheet: { ...template.sheet, scale: layout.sheet.scale }, label: template.label };
};

const ROUNDED_BY = 0.0501 / MM_IN_INCHES;

const isRounded = ({ sheet, label }: SheetTemplate, layout: JobLayout): boolean => {
  const isNear = (a: number | null, b: number | null) => Math.abs((a ?? 0) - (b ?? 0)) <= ROUNDED_BY;
  const sides = ['width', 'height', 'marginTop', 'marginRight', 'marginBottom', 'marginLeft'] as const;
  return (
    isNear(label.width, layout.label.width) &&
    isNear(label.height, layout.label.height) &&
    [...sides, 'colSpacing' as const, 'rowSpacing' as const].every((key) =>
      isNear(sheet[key], layout.sheet[key]),
    )
  );
};
