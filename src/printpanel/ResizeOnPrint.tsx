import { useAppState } from '../widgets/appStore';
import { useField } from '../widgets/form/FormScope';
import { renderCheckbox } from './renderCheckbox';

/** Shows where the user has made the label continuous and the printer doesn't object. */
export const ResizeOnPrint = () => {
  const field = useField('autosizeOnPrint');
  const { userContinuous, rotate } = useAppState(({ labelConfig }) => labelConfig);
  const isContinuous = useAppState(({ selectedPrinter }) => selectedPrinter?.continuous ?? true);
  if (!userContinuous || !isContinuous) return null;
  return renderCheckbox(field, {
    label: `Resize ${rotate ? 'width' : 'height'} on print`,
    popoverContent: 'Each label will automatically resize on each print.',
  });
};
