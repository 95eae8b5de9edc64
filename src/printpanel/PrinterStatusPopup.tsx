/*
 * Wraps its child in a popover that the app state alone opens and closes: it shows while
 * printerError gives something, and neither Escape nor a click outside dismisses it. Its button
 * sends the resume command to the selected printer.
 */
import { Button, Popover } from '@mantine/core';
import type { ReactElement } from 'react';
import { CMD_RESUME } from '../model/constants';
import { submitPrintCommand } from '../printjobs/PrintQueueActions';
import { useAppState, useAppStore } from '../widgets/appStore';
import styles from './PrinterStatusPopup.module.css';
import { isPrintingActive, printerError } from './printStatus';

/** Says beside the chosen printer why it can't print. */
export const PrinterStatusPopup = ({ children }: { children: ReactElement }) => {
  const { dispatch } = useAppStore();
  const error = useAppState(printerError);
  // Changes just the wording and the style of a popover that an error has opened. Active printing
  // without an error leaves it closed.
  const isActive = useAppState(isPrintingActive);
  // Can be null, hence the optional chaining below. The Resume button depends on the printer's
  // defaultConfig and not on which error is shown.
  const printer = useAppState((state) => state.selectedPrinter);
  return (
    <Popover
      opened={Boolean(error)}
      position="left"
      withArrow
      arrowSize={10}
      // Disappears with the tab that it belongs to.
      withinPortal={false}
      floatingStrategy="fixed"
      withRoles={false}
      closeOnClickOutside={false}
      closeOnEscape={false}
    >
      <Popover.Target>{children}</Popover.Target>
      <Popover.Dropdown role="status" className={isActive ? styles.busy : styles.error}>
        {isActive ? 'Loading...' : error}
        {printer?.defaultConfig[CMD_RESUME] && (
          <Button size="xs" color="amber" onClick={() => dispatch(submitPrintCommand(printer, CMD_RESUME))}>
            Resume
          </Button>
        )}
      </Popover.Dropdown>
    </Popover>
  );
};
