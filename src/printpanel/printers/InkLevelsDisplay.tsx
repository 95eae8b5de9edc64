/*
 * Draws one row for each supply: its shortened name, a bar and a percentage, with the full name as
 * tooltip. A low supply is marked on both the bar and the number, for the stylesheet to pick up.
 */
import { Fragment } from 'react';
import styles from './InkLevelsDisplay.module.css';
import { cleanMarkerName, isLow, type Supply } from './supplies';

interface InkLevelsDisplayProps {
  readonly inkLevels: readonly Supply[];
  /** Without heading. */
  readonly compact?: boolean;
}

/** How full a printer's supplies are. */
export const InkLevelsDisplay = ({ inkLevels, compact = false }: InkLevelsDisplayProps) => {
  // Without supplies the heading is left out too.
  if (inkLevels.length === 0) return null;
  return (
    <div>
      {!compact && <div className="section-heading">Supply Levels</div>}
      <div className={styles.supplies}>
        {inkLevels.map((supply, index) => {
          // The bar is held between 0 and 100 while the text isn't: a level of 120 fills the bar
          // and reads 120%, and -1 leaves it empty and reads "?".
          const { name, level, color } = supply;
          return (
            <Fragment key={index}>
              <span className={styles.name} title={name}>
                {cleanMarkerName(name)}
              </span>
              <span className={styles.track} data-low={isLow(supply)}>
                <span
                  className={styles.level}
                  style={{
                    width: `${Math.min(Math.max(level, 0), 100)}%`,
                    background: color && color !== 'none' ? color : undefined,
                  }}
                />
              </span>
              <span className={styles.percent} data-low={isLow(supply)}>
                {level < 0 ? '?' : `${level}%`}
              </span>
            </Fragment>
          );
        })}
      </div>
    </div>
  );
};
