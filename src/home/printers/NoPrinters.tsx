import { Printer } from 'lucide-react';
import { SettingsText } from '../settings/SettingsText';
import styles from './NoPrinters.module.css';

/** What to look at when no printer is found. */
export const NoPrinters = () => (
  <section className={styles.none} aria-labelledby="no-printers">
    <Printer size={48} strokeWidth={1.25} aria-hidden />
    <div>
      <h2 id="no-printers">No Printers Detected</h2>
      <p>Print Preview Only</p>
      <p>Check Printer Sources in {SettingsText}</p>
      <p>Check Printer Power</p>
    </div>
  </section>
);
