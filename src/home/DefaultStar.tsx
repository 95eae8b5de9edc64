import { type LucideProps, Star } from 'lucide-react';
import styles from './DefaultStar.module.css';

/** Marks the default printer. */
export const DefaultStar = (props: LucideProps) => (
  <Star size={16} strokeWidth={1.75} className={styles.star} {...props} />
);
