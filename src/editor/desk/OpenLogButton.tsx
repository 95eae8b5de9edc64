import { Anchor } from '@mantine/core';
import { openPrintLogPath } from '../../printjobs/printLog';
import { useAppState, useAppStore } from '../../widgets/appStore';

/** Opens the print log with its program; there is none as long as nothing says where it lies. */
export const OpenLogButton = () => {
  const { dispatch } = useAppStore();
  const isPlaced = useAppState(({ printLog }) => Boolean(printLog.path && printLog.filename));
  return isPlaced ? (
    <Anchor component="button" type="button" size="xs" onClick={() => dispatch(openPrintLogPath())}>
      Open Log
    </Anchor>
  ) : null;
};
