import { type LucideProps, Star } from 'lucide-react';
import styles from './DefaultStar.module.css';

/** Marks the default printer. */
export const DefaultStar = (props: LucideProps) => <Star className={styles.star} {...props} />;
