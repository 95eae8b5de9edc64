import type { CSSProperties } from 'react';
import styles from './OrvColor.module.css';

interface ColorChipProps {
  readonly color?: string;
  readonly size?: number;
  readonly style?: CSSProperties;
}

/** A small square of a colour, beside the colour's name in a menu. */
export const ColorChip = ({ color = '#000000', size = 16, style }: ColorChipProps) => (
  <span className={styles.chip} style={{ width: size, height: size, background: color, ...style }} />
);
