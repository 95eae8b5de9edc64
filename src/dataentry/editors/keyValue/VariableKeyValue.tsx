/*
 * Edits the pairs of a key/value variable in two views: a grid whose edits are stored at once, and
 * a CSV text that is stored only on Save. `csv` decides which one is shown. `rows` holds what the
 * stored map can't, such as a value without a key or the blank row at the end. It is shown only as
 * long as it still stands for the stored pairs.
 */
import { Button, Stack } from '@mantine/core';
import { Plus, Save, SquarePen } from 'lucide-react';
import { useState } from 'react';
import { isEqual } from '../../../lib/values';
import { KV_DATA_KEY } from '../../../model/variableKinds';
import { GrowingText } from '../../../widgets/GrowingText';
import type { VariableEditorProps } from '../../variableEditor';
import { KeyValueGrid } from './KeyValueGrid';
import styles from './keyValue.module.css';
import { csvStringToRows, type Pair, rowsToCsvString } from './keyValueCsv';
import { ensureTrailingBlankRow, isBlank, settingsOf } from './pairs';

/** The table of a key/value variable: cell by cell, or all of it as text. */
export const VariableKeyValue = ({ config, change }: VariableEditorProps) => {
  const stored: ReadonlyMap<string, string> = config[KV_DATA_KEY] ?? new Map();
  // Filled from the stored pairs once, at the first render. Later changes from outside are noticed
  // by the comparison below.
  const [rows, setRows] = useState(() => ensureTrailingBlankRow([...stored]));
  // Null means the grid. An empty string is still the text view, so test for null and not for
  // falsiness.
  const [csv, setCsv] = useState<string | null>(null);
  /** The button that was pressed is gone then: the focus goes to what takes its place. */
  const [hasSwitched, setSwitched] = useState(false);
  // The flag starts as false, so the "Edit as CSV" button doesn't take the focus when the editor
  // first opens.
  const switchTo = (text: string | null) => {
    setSwitched(true);
    setCsv(text);
  };

  // Stores the pairs and their map with lower-case keys. Both come from the same rows and have to
  // be written together to stay in step.
  const write = (changed: readonly Pair[]) => {
    for (const [key, value] of Object.entries(settingsOf(changed))) change(key, value);
  };
  // Undone, or changed by another window's design: the rows with their unfinished ones are over.
  const isOutdated = !isEqual(settingsOf(rows)[KV_DATA_KEY], stored);
  // Rows a=1 and a lone value "x" match a stored a=1, so "x" stays in view. Once a=2 is stored
  // from elsewhere, the grid shows a=2 and a blank row. Edits build on `shown`, so the outdated
  // rows don't come back with the next one.
  const shown = isOutdated ? ensureTrailingBlankRow([...stored]) : rows;
  // The rows are kept as typed while the settings get only those with a key.
  const editRows = (changed: readonly Pair[]) => {
    setRows(changed);
    write(changed);
  };
  // Drops the typed text, and with it the grid's rows that were never stored.
  const cancel = () => {
    setRows(ensureTrailingBlankRow([...stored]));
    switchTo(null);
  };
  // `csv` can't be null here: the Save button exists only in the text view.
  const save = () => {
    const pairs = csvStringToRows(csv!);
    // The pairs take the way through the settings first, so the grid shows just what is stored:
    // "a,1" followed by "a,2" becomes the single row a=2.
    setRows(ensureTrailingBlankRow([...settingsOf(pairs)[KV_DATA_KEY]]));
    write(pairs);
    switchTo(null);
  };
  // Counts stored keys, not rows, so it doesn't move while the CSV text is being typed.
  const count = stored.size > 0 ? `(${stored.size})` : '';

  return (
    <Stack gap={8} w={380}>
      <p className="help-text">
        Edit keys and values directly in the table. Spaces and special characters are supported. Use "Edit as
        CSV" for bulk editing. A Lookup variable can replace a Key (left) with its associated Value (right).
      </p>
      {csv === null ? (
        <>
          <div className={styles.title}>
            <span>
              <b>Key / Value Pairs</b> {count}
            </span>
            <Button
              size="xs"
              variant="default"
              autoFocus={hasSwitched}
              leftSection={<SquarePen size={14} />}
              onClick={() => switchTo(rowsToCsvString(shown.filter((pair) => !isBlank(pair))))}
            >
              Edit as CSV
            </Button>
          </div>
          <KeyValueGrid rows={shown} onChange={editRows} />
          <Button variant="light" leftSection={<Plus />} onClick={() => setRows([...shown, ['', '']])}>
            Add Row
          </Button>
        </>
      ) : (
        <>
          <GrowingText
            label={`Edit as CSV ${count}`}
            placeholder="Key,Value"
            autoFocus
            minRows={12}
            maxRows={16}
            spellCheck={false}
            value={csv}
            onChange={({ currentTarget }) => setCsv(currentTarget.value)}
          />
          <div className={styles.buttons}>
            <Button variant="default" onClick={cancel}>
              Cancel
            </Button>
            <Button leftSection={<Save />} onClick={save}>
              Save
            </Button>
          </div>
          <p className="help-text">
            One pair per line. Wrap a field in double-quotes to keep commas or leading/trailing spaces.
          </p>
        </>
      )}
    </Stack>
  );
};
