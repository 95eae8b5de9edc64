/*
 * Shows a spinner while renderCount is above zero; selecting the boolean means that a step from 2
 * to 1 doesn't draw it again.
 */
import { Loader, Tooltip } from '@mantine/core';
import { useSelector } from 'react-redux';
import type { AppStateRecord } from '../../../model/records';

export const BusyIndicator = () => {
  const isBusy = useSelector(({ ui }: AppStateRecord) => ui.renderCount > 0);
  if (!isBusy) return null;
  return (
    <Tooltip label="Loading" position="top">
      <Loader size="sm" aria-label="Loading" />
    </Tooltip>
  );
};
