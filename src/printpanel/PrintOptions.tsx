import { useFormValues } from '../widgets/form/FormScope';
import styles from './PrintPage.module.css';
import { PrinterSettings } from './settings/PrinterSettings';

/** How to print, section by section; each shows what applies to the printer and the design. */
export const PrintOptions = () => {
  const { change } = useFormValues();
  return (
    <div className={styles.options}>
      <PrinterSettings change={change} />
    </div>
  );
};
