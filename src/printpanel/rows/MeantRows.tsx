/*
 * Lists the first rows that the typed row text stands for and counts the rest, drawn from the same
 * form value that DataRowsField edits.
 */
import { useMemo } from 'react';
import { rowText } from '../../actions/data/chosenRows';
import { PRINTER_ROWS } from '../../model/constants';
import { isRowStringForAnySheet, queueForRowString } from '../../variables/rowQueue';
import { useAppState } from '../../widgets/appStore';
import { FieldRow } from '../../widgets/FieldRow';
import { useField } from '../../widgets/form/FormScope';
import styles from './DataRowsInput.module.css';

/**
 * With 10 matching rows, three are named and the last line says "and 7 more".
 */
const MOST_NAMED = 3;

/**
 * Whom row numbers mean: the data may have changed since they were typed. Below the Print button, which must stay where it
 * is while somebody types them.
 */
export const MeantRows = () => {
  const text: string = useField(PRINTER_ROWS).value ?? '';
  const { header, data } = useAppState(({ dataImport }) => dataImport);
  // Row numbers in the queue start at 1 but rowText counts from 0, hence `row - 1`. The result is
  // kept until the text or the data changes.
  const meant = useMemo(() => {
    const rows = [...queueForRowString(text, { data }).keys()];
    const names = rows.slice(0, MOST_NAMED).map((row) => rowText({ header, data }, row - 1) || '(empty)');
    return { names, more: rows.length - names.length };
  }, [text, header, data]);
  // Blank text names no particular rows, so there is nothing to list. These checks must follow the
  // hooks.
  if (data.length === 0 || text.trim() === '' || isRowStringForAnySheet(text)) return null;
  return (
    <FieldRow caption="">
      <ul className={styles.meant} aria-label="Rows that print">
        {meant.names.map((name, index) => (
          <li key={index}>{name}</li>
        ))}
        {meant.names.length === 0 && <li>No row of the data</li>}
        {meant.more > 0 && <li>and {meant.more.toLocaleString()} more</li>}
      </ul>
    </FieldRow>
  );
};
