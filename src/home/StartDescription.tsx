import { DefaultStar } from './DefaultStar';
import type { DesignStart } from './designStarts';
import styles from './StartDescription.module.css';

interface StartDescriptionProps {
  readonly of: DesignStart;
  /** Name of the default printer, which the design will print on. */
  readonly printer?: string;
  /** The design begins with shared data. */
  readonly withData?: boolean;
}

/** Says what a button begins. */
export const StartDescription = ({ of, printer, withData }: StartDescriptionProps) => (
  <div className={styles.description}>
    <of.icon size={20} />
    <strong>{withData ? `${of.title} With Data` : of.title}</strong>
    <p>{of.explanation}</p>
    {withData && <p>Use this data in a new design.</p>}
    {printer && (
      <p>
        <DefaultStar /> {printer}
      </p>
    )}
  </div>
);
