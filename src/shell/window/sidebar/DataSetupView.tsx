import { VariablesSection } from '../../../dataentry/VariablesSection';
import styles from './DesignPage.module.css';

/** Where the design's data comes from, and its variables. */
export const DataSetupView = () => (
  <div className={styles.view}>
    <VariablesSection />
  </div>
);
