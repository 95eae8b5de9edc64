import { AllVariables } from '../../../dataentry/list/AllVariables';
import styles from './DesignPage.module.css';

/** Where the design's data comes from, and its variables. */
export const DataSetupView = () => (
  <div className={styles.view}>
    <AllVariables />
  </div>
);
