import { PRINTER_SOURCE_USB } from '../model/constants';
import { useAppState } from '../widgets/appStore';
import styles from './UsbUnavailable.module.css';

/** Says that this computer gives no access to USB devices. */
export const UsbUnavailable = () => {
  const isShown = useAppState(({ settings, ui }) => settings[PRINTER_SOURCE_USB] && !ui.usbAvailable);
  return isShown && <span className={styles.label}>USB Unavailable</span>;
};
