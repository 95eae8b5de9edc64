import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';

/** What the selected printer says of its labels. */
export const usePrinterMedia = () => {
  const printer = useAppState(({ selectedPrinter }) => selectedPrinter);
  const isTurned = useField('rotate').value;
  const hasWidth = (printer?.mediaWidthDots ?? 0) > 0;
  const hasLength = (printer?.mediaLengthDots ?? 0) > 0;
  return {
    fixesWidth: isTurned ? hasLength : hasWidth,
    fixesHeight: isTurned ? hasWidth : hasLength,
    /** Whether they come from an endless roll; null leaves it to the user. */
    continuous: printer?.continuous ?? null,
  };
};
