/*
 * Shows a banner when the store holds a USB error and USB printers are switched on in the
 * settings. A click asks the main process to open the help page.
 */
import { UnstyledButton } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { WEBSITE_URL } from '../../../lib/identity';
import { PRINTER_SOURCE_USB } from '../../../model/constants';
import { useAppState } from '../../../widgets/appStore';
import { request } from '../../messages/window/messages';
import styles from './UsbError.module.css';

export const USBNotRespondingLink = `${WEBSITE_URL}/help/not-responding`;

/** Says that a USB printer doesn't answer, with the way to help. */
export const UsbError = () => {
  const isEnabled = useAppState(({ settings }) => settings[PRINTER_SOURCE_USB]);
  const error = useAppState(({ ui }) => ui.usbError);
  // With USB switched off the banner stays hidden even if an error is still stored.
  if (!isEnabled || !error) return null;
  // The error's text is set into the sentence before the word "printer", so it has to read as a
  // kind or name of printer.
  return (
    <UnstyledButton className={styles.banner} onClick={() => request('openLink', USBNotRespondingLink)}>
      <TriangleAlert size={20} strokeWidth={1.75} />
      <span>
        <strong>USB Not Responding - Click for Help</strong>
        <br />
        Check connection and power-cycle your {error} printer.
      </span>
    </UnstyledButton>
  );
};
