/*
 * Describes the fill order of a sheet in a sentence that opens a picker of starting corners when
 * clicked. Both parts read the same printer setting and take it apart into corner and axis; the
 * picker puts a new one together and writes it through the form field of that name.
 */
import { Button, Text, UnstyledButton } from '@mantine/core';
import { Settings } from 'lucide-react';
import { SHEET_DIRECTION } from '../../model/constants';
import {
  composeFillOrderFromCorner,
  parseFillOrder,
  parseStartCorner,
  type StartCorner,
} from '../../model/sheets';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './sheet.module.css';
import { arrowFor } from './sheetDrawing';

/**
 * Keyed by the arrows that arrowFor returns. An arrow without an entry here would leave the
 * sentence without its last words.
 */
const ways = { '→': 'to the right', '←': 'to the left', '↓': 'to the bottom', '↑': 'to the top' };

/** Says in which order labels fill the page, and lets it be changed. */
export const FillOrder = () => {
  const direction = useAppState(({ labelConfig }) => labelConfig.printerConfig[SHEET_DIRECTION]);
  const { axis, vStart, hStart } = parseFillOrder(direction);
  const way = ways[arrowFor(direction) as keyof typeof ways];
  return (
    <OrvPopper on="click" content={<FillOrderPicker />}>
      <UnstyledButton className={styles.order}>
        Start in the {vStart} {hStart} corner and fill each {axis === 'rows' ? 'row' : 'column'} {way}.
        <Settings aria-hidden />
      </UnstyledButton>
    </OrvPopper>
  );
};

/**
 * The sign stands on a corner that is not chosen; the chosen one shows the arrow of the current
 * direction instead.
 */
const corners: readonly (readonly [StartCorner, string])[] = [
  ['top-left', '┌'],
  ['top-right', '┐'],
  ['bottom-left', '└'],
  ['bottom-right', '┘'],
];

const FillOrderPicker = () => {
  const { change } = useField(SHEET_DIRECTION);
  const direction = useAppState(({ labelConfig }) => labelConfig.printerConfig[SHEET_DIRECTION]);
  const current = parseStartCorner(direction);
  const { axis } = parseFillOrder(direction);
  // Used only for a click on the corner that is already chosen. If labels start at the top left
  // and fill rows, clicking top left again switches to columns, while clicking bottom right moves
  // the start there and keeps rows.
  const otherAxis = axis === 'rows' ? 'columns' : 'rows';
  return (
    <div className={styles.picker}>
      <Text fw={600}>Fill Direction</Text>
      <Text>Choose a starting corner.</Text>
      <div className={styles.corners}>
        {corners.map(([corner, sign]) => {
          const isCurrent = corner === current;
          return (
            <Button
              key={corner}
              variant={isCurrent ? 'filled' : 'default'}
              aria-label={corner.replace('-', ' ')}
              aria-pressed={isCurrent}
              onClick={() => change(composeFillOrderFromCorner(corner, isCurrent ? otherAxis : axis))}
            >
              {isCurrent ? arrowFor(direction) : sign}
            </Button>
          );
        })}
      </div>
      <Text>Click the same corner to toggle fill direction.</Text>
    </div>
  );
};
