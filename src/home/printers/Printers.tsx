import { useState } from 'react';
import { printerGroups } from '../../model/printerGroups';
import { printerChoices } from '../../printpanel/printers/printerChoices';
import { useAppState } from '../../widgets/appStore';
import { PrinterCard } from './PrinterCard';
import styles from './Printers.module.css';

/** Every printer that there is, each with what can be begun on it. */
export const Printers = () => {
  const choices = printerChoices(useAppState(({ printers }) => printers));
  const [open, setOpen] = useState<string | null>(null);
  return (
    <div className={styles.printers}>
      {printerGroups.map(({ kind, title }) => {
        const own = choices.filter((choice) => choice.kind === kind && choice.id !== null);
        if (own.length === 0) return null;
        return (
          <section key={kind} aria-labelledby={`${kind}-printers`}>
            <h2 id={`${kind}-printers`}>{kind === 'usb' ? 'USB Thermal Printers' : title}</h2>
            <ul className={styles.list}>
              {own.map((choice) => (
                <PrinterCard
                  key={choice.id}
                  choice={choice}
                  isOpen={choice.id === open}
                  toggle={() => setOpen(choice.id === open ? null : choice.id)}
                />
              ))}
            </ul>
          </section>
        );
      })}
    </div>
  );
};
