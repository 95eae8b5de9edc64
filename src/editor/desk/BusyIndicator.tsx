/*
 * Shows a loader while the app's state counts as busy or an operation tracked outside that state
 * is pending; either is enough, and `useLasting` decides from both when it appears and goes.
 */
import { Loader, Tooltip } from '@mantine/core';
import { useSyncExternalStore } from 'react';
import { followPendingOperations, hasPendingOperations } from '../../actions/window/pendingOperations';
import { isBusy } from '../../model/busy';
import { useAppState } from '../../widgets/appStore';
import { useLasting } from '../../widgets/useLasting';

export const BusyIndicator = () => {
  const draws = useAppState(isBusy);
  const works = useSyncExternalStore(followPendingOperations, hasPendingOperations);
  const busy = useLasting(draws || works);
  if (!busy) return null;
  return (
    <Tooltip label="Loading" position="top">
      <Loader size="sm" aria-label="Loading" />
    </Tooltip>
  );
};
