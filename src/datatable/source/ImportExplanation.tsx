import { MoveHorizontal, MoveVertical } from 'lucide-react';
import styles from './ImportExplanation.module.css';

/** What becomes of a spreadsheet in a design. */
export const ImportExplanation = () => (
  <div className={styles.explanation}>
    Import data from spreadsheets, Excel, Numbers, CSV, or VCF files.
    <div className={styles.note}>The first row may contain a header row that names each column.</div>
    <div className={styles.pairs}>
      <div>
        Columns
        <MoveHorizontal size={20} />
        Variables
      </div>
      <div>
        Rows
        <MoveVertical size={20} />
        Labels
      </div>
    </div>
  </div>
);
