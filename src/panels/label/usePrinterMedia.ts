import { sizeOnPaper } from '../../model/labelForPrinter';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';

const ROUNDING_INCHES = 0.05;

/**
 * What the selected printer says of its labels. It fixes the measures of a label that was made for them; another one can
 * still be changed.
 */
export const usePrinterMedia = () => {
  const printer = useAppState(({ selectedPrinter }) => selectedPrinter);
  const label = useAppState(({ labelConfig }) => labelConfig);
  const isTurned = useField('rotate').value;
  const { width, height } = sizeOnPaper(label);
  const isOf = (dots: number | null | undefined, inches: number) =>
    Boolean(dots && Math.abs(dots / printer!.dpi - inches) < ROUNDING_INCHES);
  const hasWidth = isOf(printer?.mediaWidthDots, width);
  const hasLength = isOf(printer?.mediaLengthDots, height);
  const continuous = printer?.continuous ?? null;
  return {
    fixesWidth: isTurned ? hasLength : hasWidth,
    fixesHeight: isTurned ? hasWidth : hasLength,
    /** Whether they come from an endless roll; null leaves it to the user. */
    continuous: continuous === label.userContinuous ? continuous : null,
  };
};
