import { VariablesSection } from '../../../dataentry/VariablesSection';
import { ImportForm } from '../../../datatable/source/ImportForm';
import styles from './DesignPage.module.css';

/** Where the design's data comes from, and its variables. */
export const DataSetupView = () => (
  <div className={styles.view}>
    <ImportForm />
    <VariablesSection />
  </div>
);
