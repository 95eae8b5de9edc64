import { Loader, Tooltip } from '@mantine/core';
import { useAppState } from '../../widgets/appStore';

export const BusyIndicator = () => {
  const isBusy = useAppState(({ ui }) => ui.renderCount > 0);
  if (!isBusy) return null;
  return (
    <Tooltip label="Loading" position="top">
      <Loader size="sm" aria-label="Loading" />
    </Tooltip>
  );
};
