import type { ComponentProps, ReactNode, Ref } from 'react';
import styles from './FieldRow.module.css';

interface FieldRowProps extends ComponentProps<'div'> {
  readonly caption: ReactNode;
  /** Id of the control that the caption names. */
  readonly htmlFor?: string;
}

/** A control with its caption at the left; the captions of a panel form one column. */
export const FieldRow = ({ caption, htmlFor, children, ...row }: FieldRowProps) => (
  <div {...row} className={styles.row}>
    {htmlFor ? (
      <label className={styles.caption} htmlFor={htmlFor}>
        {caption}
      </label>
    ) : (
      <div className={styles.caption}>{caption}</div>
    )}
    {children}
  </div>
);

/** Controls that share one outline, such as a field with its unit; buttons are as wide as they need. */
export const JoinedControls = ({ children, ref }: { children: ReactNode; ref?: Ref<HTMLDivElement> }) => (
  <div ref={ref} className={styles.joined}>
    {children}
  </div>
);
