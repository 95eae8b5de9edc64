import styles from './Prose.module.css';

/** A long text of ours, written as HTML. */
export const Prose = ({ html }: { html: string }) => (
  // biome-ignore lint/security/noDangerouslySetInnerHtml: constants of the build, nothing from outside
  <div className={styles.prose} dangerouslySetInnerHTML={{ __html: html }} />
);
