import styles from './editors.module.css';

export const AliasHelp = () => (
  <p className={styles.help}>Aliases assign a variable to areas of a label design.</p>
);
