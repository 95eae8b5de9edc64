import { useEffect, useMemo, useRef, useState } from 'react';
import { PRINTER_ROWS, PRINTER_ROWS_CHOSEN } from '../../model/constants';
import type { ImportRecord } from '../../model/records';
import { printForm } from '../../printpanel/printForm';
import { emptyQueue, queueForRowString, type RowQueue, rowStringForQueue } from '../../variables/rowQueue';
import { valuesLocale } from '../../variables/valuesLocale';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { changeField, type Form, fieldValue, storeForm, takeBackField } from '../../widgets/form/forms';

export interface RowChoice {
  /** The rows to print as the design keeps them, or as they are being typed. */
  readonly text: string;
  readonly queue: RowQueue;
  readonly changeQueue: (queue: RowQueue) => void;
  /** Chosen, but not yet kept: half a text means other rows. */
  readonly type: (text: string) => void;
  /** Keeps what was typed. */
  readonly endTyping: () => void;
  /** Null for the current row. */
  readonly choose: (text: string | null) => void;
}

/** The design's rows to print. Queue and text are always two forms of the same choice. */
export const useRowQueue = (): RowChoice => {
  const { dispatch } = useAppStore();
  const { data, dataSource } = useAppState(({ dataImport }) => dataImport);
  const locale = useAppState(valuesLocale);
  const stored = useAppState((state) => fieldValue(printForm, state, PRINTER_ROWS)) as string | null;
  const [typed, setTyped] = useState<string | null>(null);
  const text = typed ?? stored ?? '';
  const known = useRef<Known>({ text: '', data: [], queue: emptyQueue });
  const queue = useMemo(() => {
    if (known.current.text !== text || known.current.data !== data)
      known.current = { text, data, queue: queueForRowString(text, { data, dataSource }, locale) };
    return known.current.queue;
  }, [text, data, dataSource, locale]);
  const type = (text: string) => {
    setTyped(text);
    dispatch(changeField(typedRows, 'text', text));
  };
  const choose = (chosen: string | null) => {
    setTyped(null);
    dispatch(takeBackField(typedRows, 'text'));
    dispatch(changeField(printForm, PRINTER_ROWS, chosen || null));
  };
  const endTyping = () => typed !== null && choose(typed);
  const end = useRef(endTyping);
  end.current = endTyping;
  // Closing the dialog leaves the field, too.
  useEffect(() => () => void end.current(), []);
  return {
    text,
    queue,
    choose,
    changeQueue: (next) => {
      const written = rowStringForQueue(next, data.length);
      // Reading back a hundred thousand rows after each click would be felt.
      known.current = { text: written ?? '', data, queue: next };
      choose(written);
      dispatch(changeField(printForm, PRINTER_ROWS_CHOSEN, written));
    },
    type,
    endTyping,
  };
};

/** A print or save by its key needs what was typed, although the field still has the focus. */
const typedRows: Form = {
  name: 'typedRows',
  initialValues: (state) => ({ text: fieldValue(printForm, state, PRINTER_ROWS) ?? '' }),
  store:
    ({ text }) =>
    (dispatch) => {
      dispatch(changeField(printForm, PRINTER_ROWS, text || null));
      return dispatch(storeForm(printForm));
    },
  isStoredWhenLeft: true,
};

interface Known {
  readonly text: string;
  readonly data: ImportRecord['data'];
  readonly queue: RowQueue;
}
