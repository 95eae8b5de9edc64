import { Alert } from '@mantine/core';
import { misfitOf } from '../model/labelForPrinter';
import { useAppState } from '../widgets/appStore';

/** Says what of the label or its page the selected printer has no room for. */
export const PrinterMisfit = () => {
  const misfit = useAppState(
    ({ labelConfig, selectedPrinter }) => selectedPrinter && misfitOf(labelConfig, selectedPrinter),
  );
  return (
    misfit && (
      <Alert color="amber" role="status" mb="sm">
        {misfit}
      </Alert>
    )
  );
};
