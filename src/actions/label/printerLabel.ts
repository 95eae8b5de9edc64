import { roundUp } from '../../lib/numbers';
import {
  DPI_MODE,
  MM_IN_INCHES,
  MOCK_MODE,
  MOCK_MODE_DEFAULT,
  MOCK_TARGET_PRINTER,
  MockPrinterId,
} from '../../model/constants';
import { isPreviewPrinter, isSavingFiles, marginForPrinter, printedDpi } from '../../model/labelForPrinter';
import type { AppStateRecord, PrinterRecord } from '../../model/records';
import { type LabelChange, printerSetting } from './labelChanges';
import { firstColors } from './newDesign';

// How a design's label adapts to the printer it is printed on.

export interface PrinterFit {
  readonly changes: readonly LabelChange[];
  /** The printer knows the size of its media, which then is the label's. */
  readonly definesSize: boolean;
}

/** What changes on the label. Only an empty one takes the printer's resolution: objects would get another size. */
export const fitToPrinter = (state: AppStateRecord, printer: PrinterRecord, isChosen = true): PrinterFit => {
  const { labelConfig, canvasRecord } = state;
  const { rotate, metric } = labelConfig;
  const isPreview = isPreviewPrinter(printer.id);
  const target = targetPrinter(state, isChosen);
  const designDpi = labelConfig.dpi || state.settings.defaultDPI;
  const printerDpi = printedDpi(printer, designDpi);
  const dpi = canvasRecord.present.objects.length === 0 ? printerDpi : designDpi;
  const toMeasure = (dots: number) => (metric ? (dots * MM_IN_INCHES) / printerDpi : dots / printerDpi);

  const heightDots = rotate ? printer.mediaWidthDots : printer.mediaLengthDots;
  const widthDots = rotate ? printer.mediaLengthDots : printer.mediaWidthDots;
  const definesSize = Boolean(heightDots || widthDots);
  const continuous = printer.continuous ?? labelConfig.userContinuous;
  const size = (dots: number | null, measure: string) =>
    roundUp(dots ? toMeasure(dots) : Number(measure), metric ? 1 : 3);

  return {
    definesSize,
    changes: [
      ...firstColors(state),
      printerSetting(MOCK_MODE, outputMode(state, isPreview && target === null)),
      ...(isPreview ? [printerSetting(DPI_MODE, dpi)] : []),
      // A label printer leaves none behind: the preview may have to stand in for it.
      printerSetting(MOCK_TARGET_PRINTER, isPreview ? target : null),
      { name: 'dpi', value: dpi },
      { name: 'userContinuous', value: continuous },
      {
        name: 'marginBottomMeasure',
        value: marginForPrinter({ ...labelConfig, dpi: designDpi }, printer),
      },
      // An outline that the user has given his continuous label since then is his.
      ...(continuous && isChosen ? [{ name: 'roundPercent', value: 0 }] : []),
      ...(definesSize
        ? [
            { name: 'widthMeasure', value: size(widthDots, labelConfig.widthMeasure) },
            { name: 'heightMeasure', value: size(heightDots, labelConfig.heightMeasure) },
          ]
        : []),
    ],
  };
};

/**
 * The printer behind the preview printer. Whoever chooses the preview printer means it alone when the other one is
 * gone; a design that is opened keeps one that was not found yet.
 */
const targetPrinter = ({ labelConfig, printers }: AppStateRecord, isChosen: boolean): string | null => {
  const target: string | null = labelConfig.printerConfig[MOCK_TARGET_PRINTER] || null;
  if (target === null || !isChosen) return target;
  const preview = printers.find(({ id }) => id === MockPrinterId);
  if (!preview) console.log('could not lookup mockPrinter');
  const offered: readonly { readonly id: string }[] | undefined = preview?.defaultConfig[MOCK_TARGET_PRINTER];
  if (preview && !offered) console.log('could not lookup availableTargetPrinters');
  return offered?.some(({ id }) => id === target) ? target : null;
};

/** Batches of files come from the plain preview only. */
const outputMode = ({ labelConfig }: AppStateRecord, isPlainPreview: boolean): string => {
  const mode = labelConfig.printerConfig[MOCK_MODE] ?? MOCK_MODE_DEFAULT;
  return isSavingFiles(mode) && !isPlainPreview ? MOCK_MODE_DEFAULT : mode;
};
