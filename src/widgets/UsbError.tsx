/*
 * Shows a banner while USB is enabled in the settings and the state holds an error for it. A click
 * on the banner requests the help link.
 */
import { UnstyledButton } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { useEffect } from 'react';
import { USBNotRespondingLink } from '../lib/links';
import { request } from '../messages/window/messages';
import { PRINTER_SOURCE_USB } from '../model/constants';
import { useAppState } from './appStore';
import styles from './UsbError.module.css';

/** Says that a USB printer doesn't answer, with the way to help. */
export const UsbError = () => {
  const isEnabled = useAppState(({ settings }) => settings[PRINTER_SOURCE_USB]);
  const error = useAppState(({ ui }) => ui.usbError);
  // With USB switched off, an error left in the state is neither shown nor logged.
  const isShown = isEnabled && Boolean(error);
  // Must stand above the early return, since hooks have to run in the same order at every drawing.
  useEffect(() => {
    if (isShown) console.error(`USB Error: ${error}`);
  }, [isShown, error]);
  if (!isShown) return null;
  return (
    <UnstyledButton className={styles.banner} onClick={() => request('openLink', USBNotRespondingLink)}>
      <TriangleAlert size={20} />
      <span>
        <strong>USB Not Responding - Click for Help</strong>
        <br />
        Check connection and power-cycle your {error} printer.
      </span>
    </UnstyledButton>
  );
};
