/*
 * Puts the Print tab together: one FormScope encloses both the pinned block and the options, so
 * that the fields in either work on the same printForm. While the app state counts as loading,
 * none of this is mounted.
 */
import { Loader } from '@mantine/core';
import { isLoading } from '../model/busy';
import { useAppState } from '../widgets/appStore';
import { FormScope } from '../widgets/form/FormScope';
import { useLasting } from '../widgets/useLasting';
import { PrinterStatusPopup } from './PrinterStatusPopup';
import { PrintNoteList } from './PrintNoteList';
import { PrintOptions } from './PrintOptions';
import styles from './PrintPage.module.css';
import { TargetPrinterDropdown } from './printers/TargetPrinterDropdown';
import { printForm } from './printForm';
import { CopiesField } from './quantity/CopiesField';
import { SetsField } from './quantity/SetsField';
import { ResizeOnPrint } from './ResizeOnPrint';
import { DataRowsField } from './rows/DataRowsField';
import { MeantRows } from './rows/MeantRows';

/** The Print tab: where, what and how often to print stay in sight, and the rest scrolls under them. */
export const PrintPage = () => {
  const loading = useAppState(isLoading);
  // Called before the early return, since React needs the same hooks in the same order on each
  // render.
  const isLong = useLasting(loading);
  // The form goes as soon as loading starts, but the loader waits for isLong. While that is false
  // the tab stays empty.
  if (loading) return isLong && <Loader size="lg" className={styles.loader} />;
  return (
    <FormScope form={printForm}>
      <div className={styles.pinned}>
        <PrinterStatusPopup>
          <div>
            <TargetPrinterDropdown />
          </div>
        </PrinterStatusPopup>
        <DataRowsField />
        <CopiesField />
        <MeantRows />
        <SetsField />
        <ResizeOnPrint />
        <PrintNoteList />
      </div>
      <PrintOptions />
    </FormScope>
  );
};
