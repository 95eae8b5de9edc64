import { DefaultStar } from './DefaultStar';
import type { DesignStart } from './designStarts';
import styles from './StartDescription.module.css';

interface StartDescriptionProps {
  readonly of: DesignStart;
  /** Name of the default printer, which the design will print on. */
  readonly printer?: string;
}

/** Says what a button begins. */
export const StartDescription = ({ of, printer }: StartDescriptionProps) => (
  <div className={styles.description}>
    <of.icon size={20} strokeWidth={1.75} />
    <strong>{of.title}</strong>
    <p>{of.explanation}</p>
    {printer && (
      <p>
        <DefaultStar /> {printer}
      </p>
    )}
  </div>
);
