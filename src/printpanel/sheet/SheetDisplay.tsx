/*
 * Renders a label sheet as a scaled SVG, labelled with the page's height and width, the number of
 * places and a button for the label's size. The sheet and label are checked first, and a null or
 * rejected one gives a red text in place of the page. Form values are parsed to numbers here and
 * passed to drawSheet, whose paths and arrow go into the SVG as they come. With `opens` set, the
 * page or the red text turns into a button that carries that name.
 */
import { Button, Text, UnstyledButton } from '@mantine/core';
import { ArrowDown, ArrowLeft, ArrowRight, ArrowUp } from 'lucide-react';
import type { Values } from '../../lib/values';
import {
  SHEET_DIRECTION,
  SHEET_PRINT_SKIP,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_WIDTH,
} from '../../model/constants';
import { type SheetGeometry, type SheetLabelSize, verifyLabel, verifySheet } from '../../model/sheets';
import { OrvPopper } from '../../widgets/OrvPopper';
import { fractionize } from './fractionize';
import styles from './SheetDisplay.module.css';
import { DisplayStyle, drawSheet } from './sheetDrawing';

interface SheetDisplayProps {
  readonly sheet: SheetGeometry | null;
  readonly label: SheetLabelSize | null;
  /** The page's size, the places to skip and the `copies` to print, in the design's unit. */
  readonly initialValues: Values;
  readonly isMetric: boolean;
  readonly labelConfig: {
    readonly heightMeasure: string | number;
    readonly widthMeasure: string | number;
    readonly rotate: boolean;
    readonly printerConfig?: Values;
  };
  /**
   * Null or missing counts as 0: the title reads "0 Labels" and no label is outlined.
   */
  readonly numberLabelsPerPage?: number | null;
  /** Opens the tab where the label's size is set. */
  readonly selectLabelTab?: () => void;
  /** What the drawing opens when it gets the focus. */
  readonly opens?: string;
}

/** A page of labels to scale, with those that print and those that are skipped. */
export const SheetDisplay = ({
  sheet,
  label,
  initialValues,
  isMetric,
  labelConfig,
  numberLabelsPerPage,
  selectLabelTab,
  opens,
}: SheetDisplayProps) => {
  // The sheet is checked before the label, so when both are bad the text names the sheet. Past
  // these two lines neither is null, which drawSheet relies on.
  if (!sheet || !verifySheet(sheet)) return <Fault text="Sheet Error" opens={opens} />;
  if (!label || !verifyLabel(label)) return <Fault text="Label Error" opens={opens} />;

  const unit = isMetric ? 'mm' : '"';
  const places = numberLabelsPerPage ?? 0;
  const { heightMeasure, widthMeasure, rotate, printerConfig } = labelConfig;
  // Rotation swaps the two measures on the button alone; the drawing gets `label` as it is.
  // Unrotated, a height of 1 and a width of 2.625 in inches read 1 x 2⅝".
  const sides = rotate ? [widthMeasure, heightMeasure] : [heightMeasure, widthMeasure];
  // Form values may be texts or missing. What parseInt can't read becomes NaN, so the skip falls
  // back to 0 and the copies to 1; copies of 0 become 1 as well.
  const drawing = drawSheet({
    sheet,
    label,
    places,
    skip: Number.parseInt(initialValues[SHEET_PRINT_SKIP], 10) || 0,
    copies: Number.parseInt(initialValues.copies, 10) || 1,
    direction: printerConfig?.[SHEET_DIRECTION],
  });
  const { width, height, labels, arrow } = drawing;
  // Inside a button the SVG is hidden from screen readers, because the button has the name; alone
  // it is an image named by its places. The colour can serve as the key since drawSheet returns
  // one path per colour.
  const page = (
    <svg
      role={opens ? undefined : 'img'}
      aria-label={opens ? undefined : `${places} Labels`}
      aria-hidden={opens ? true : undefined}
      width={width}
      height={height}
      className={styles.page}
      style={{ background: DisplayStyle.pageColor }}
    >
      {labels.map(({ color, path }) => (
        <path key={color} d={path} fill={color} stroke={DisplayStyle.labelStroke} />
      ))}
      {arrow && (
        <text x={arrow.x} y={arrow.y} fontSize={arrow.size} className={styles.arrow}>
          {arrow.text}
        </text>
      )}
    </svg>
  );
  return (
    <div className={styles.display}>
      <div className={styles.height}>
        <ArrowUp size={14} aria-hidden />
        {initialValues[SHEET_SIZE_HEIGHT]}
        {unit}
        <ArrowDown size={14} aria-hidden />
      </div>
      <div className={styles.middle}>
        <div className={styles.title}>
          <b>{places} Labels</b>
          <OrvPopper
            position="top center"
            disabled={!selectLabelTab}
            content={
              <>
                <Text fw={600}>Label Size</Text>
                <Text>(click to edit)</Text>
              </>
            }
          >
            <Button
              size="xs"
              variant="default"
              disabled={!selectLabelTab}
              onClick={selectLabelTab}
            >{`${sides.map(fractionize).join(' x ')}${unit}`}</Button>
          </OrvPopper>
        </div>
        {opens ? <UnstyledButton aria-label={opens}>{page}</UnstyledButton> : page}
        <div className={styles.width}>
          <ArrowLeft size={14} aria-hidden />
          {initialValues[SHEET_SIZE_WIDTH]}
          {unit}
          <ArrowRight size={14} aria-hidden />
        </div>
      </div>
    </div>
  );
};

/** In place of a page that can't be drawn. */
const Fault = ({ text, opens }: { text: string; opens?: string }) =>
  opens ? (
    <UnstyledButton c="red" aria-label={`${text}: ${opens}`}>
      {text}
    </UnstyledButton>
  ) : (
    <Text c="red">{text}</Text>
  );
