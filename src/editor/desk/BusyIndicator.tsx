import { Loader, Tooltip } from '@mantine/core';
import { isBusy } from '../../model/busy';
import { useAppState } from '../../widgets/appStore';
import { useLasting } from '../../widgets/useLasting';

export const BusyIndicator = () => {
  const busy = useLasting(useAppState(isBusy));
  if (!busy) return null;
  return (
    <Tooltip label="Loading" position="top">
      <Loader size="sm" aria-label="Loading" />
    </Tooltip>
  );
};
