import { ActionIcon, Tooltip } from '@mantine/core';
import { MoveHorizontal, MoveVertical } from 'lucide-react';
import { autosizeLabel } from '../../actions/label/label';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { useAppState, useAppStore } from '../../widgets/appStore';

/** Shows while a continuous label is longer or shorter than its objects need. */
export const Autosizer = () => {
  const { dispatch } = useAppStore();
  const labelConfig = useAppState((state) => state.labelConfig);
  // The objects' sizes are the canvas's, which has taken over any stored change by the next one.
  useAppState((state) => state.canvasRecord.present);
  useAppState((state) => state.ui.renderCount);
  if (!labelConfig.userContinuous || !LabelSizeShapeHandler.getInstance().sizeThatFitsContinuous(labelConfig))
    return null;
  const Icon = labelConfig.rotate ? MoveHorizontal : MoveVertical;
  const text = 'Resize continuous label to fit objects.';
  return (
    <Tooltip label={text} position="bottom">
      <ActionIcon variant="default" aria-label={text} onClick={() => dispatch(autosizeLabel())}>
        <Icon size={18} />
      </ActionIcon>
    </Tooltip>
  );
};
