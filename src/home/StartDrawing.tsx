/*
 * Holds the pictures for the ways to begin a design and picks one by the start's name. They share
 * a canvas of 80 × 60 units, and the stylesheet gives the colours by class. SVG paints in document
 * order, so what should lie in front comes last.
 */
import type { DesignStart } from './designStarts';
import styles from './StartDrawing.module.css';

/** A small line drawing: things in grey, the label in blue. */
export const StartDrawing = ({ of }: { of: DesignStart['name'] }) => (
  <svg className={styles.drawing} viewBox="0 0 80 60" aria-hidden="true">
    {drawings[of]}
  </svg>
);

/** A label of 46 × 32 with two lines of text and a barcode, its upper left corner at this place. */
const Label = ({ x, y }: { x: number; y: number }) => (
  <g className={styles.label} transform={`translate(${x} ${y})`}>
    <rect width="46" height="32" rx="3" />
    <path d="M8 9h17M8 15h25" />
    <path className={styles.bars} d="M8 24h30" />
  </g>
);

/**
 * Ten labels on the page, in two columns of five. Each is 17 × 8, so the last one ends at 58
 * across and 54 down, inside the page's edges at 62 and 58.
 */
const places = [22, 41].flatMap((x) => [6, 16, 26, 36, 46].map((y) => [x, y] as const));

/**
 * Keyed by the names of the starts, so a new name does not compile until it has a drawing.
 */
const drawings: Readonly<Record<DesignStart['name'], React.ReactNode>> = {
  'New Label': (
    <>
      <circle cx="25" cy="27" r="23" />
      <circle cx="25" cy="27" r="7.5" />
      <path d="M25 50h53" />
      <Label x={31} y={24} />
    </>
  ),
  'New Page': (
    <>
      <rect x="18" y="2" width="44" height="56" rx="2" />
      <g className={styles.label}>
        {places.map(([x, y]) => (
          <rect key={`${x} ${y}`} x={x} y={y} width="17" height="8" rx="1.5" />
        ))}
      </g>
      <rect className={styles.filled} x="22" y="6" width="17" height="8" rx="1.5" />
    </>
  ),
  Batch: (
    <>
      <rect x="7" y="6" width="46" height="32" rx="3" />
      <rect x="16" y="14" width="46" height="32" rx="3" />
      <Label x={25} y={22} />
    </>
  ),
  Open: (
    <>
      <path d="M9 51V9a2 2 0 0 1 2-2h16l6 6h26a2 2 0 0 1 2 2v14" />
      <Label x={22} y={19} />
      <path className={styles.front} d="M9 52l8-23h55l-8 23z" />
    </>
  ),
};
