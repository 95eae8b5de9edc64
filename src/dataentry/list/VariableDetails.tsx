/*
 * Draws the details of one variable: its heading, a badge for its use, a note about header rows,
 * the value it prints and the settings of its kind. `editorOf` supplies the icon and the settings
 * component, so a new kind needs no branch here. The badge and the note share one hook that tells
 * files from the built-in table. Presses on either are dispatched to the store, from which both
 * are drawn again.
 */
import { Alert, Button } from '@mantine/core';
import { Grid3x3, Pencil } from 'lucide-react';
import { setIgnoreHeader } from '../../actions/data/userImports';
import { selectObjectsInUse } from '../../actions/variables/variables';
import { columnHeading, hasTitleLine } from '../../import/columnTitles';
import { RESOURCE_FILENAME, RESOURCE_FILENAME_INTEGRATION } from '../../import/dataSource';
import type { VariableRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';
import {
  KIND_PREFIX_CAMERA,
  KIND_PREFIX_KV,
  KIND_PREFIX_LIST,
  KIND_PREFIX_PATH,
} from '../../model/variableKinds';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { editorOf } from '../editors';
import { PrintedValue } from '../PrintedValue';
import type { VariableEditorProps } from '../variableEditor';
import { labelOf } from '../variableNames';
import styles from './list.module.css';

/** Their rows show already what they print, or they print nothing of their own. */
const printedAsTyped = [KIND_PREFIX_LIST, KIND_PREFIX_PATH, KIND_PREFIX_KV, KIND_PREFIX_CAMERA];

/** What a variable is, what it prints for the shown row, and its settings. */
export const VariableDetails = (editor: VariableEditorProps) => {
  const { variable } = editor;
  // `Settings` may be absent for a kind, and then nothing is drawn for it. Otherwise it receives
  // the props of this component unchanged, so it works on the same variable and config.
  const { icon: Icon, Settings } = editorOf(variable.kind);
  const heading = useAppState(({ dataImport }) => columnHeading(dataImport, labelOf(variable)));
  return (
    <div className={styles.details}>
      <header className={styles.header}>
        {variable.kind && <Icon size={20} aria-hidden />}
        <h3 className={styles.title}>{heading}</h3>
        <UseBadge variable={variable} />
      </header>
      <HeaderRowNote variable={variable} />
      {variable.kind && !printedAsTyped.includes(variable.kind) && <PrintedValue variable={variable} />}
      {Settings && <Settings {...editor} />}
    </div>
  );
};

/**
 * Two resources count as files. Another one, or no data source at all, gives false, and the badge
 * then calls a column part of the built-in table.
 */
const useIsFile = (): boolean => {
  const resource = useAppState(({ dataImport }) => dataImport.dataSource?.resource);
  return resource === RESOURCE_FILENAME || resource === RESOURCE_FILENAME_INTEGRATION;
};

/** Says whether the label needs the variable. A press selects the objects that do. */
const UseBadge = ({ variable: { name, inUse, dataBacked } }: { variable: VariableRecord }) => {
  const { dispatch } = useAppStore();
  const source = useIsFile() ? 'Imported' : 'Built-in Table';
  const use = inUse ? 'In Use' : 'Unused';
  // Being a column counts before being used: an unused column stays green and is merely outlined,
  // while an unused variable of another sort turns red and loses its icon. For example, a used
  // column from a file is a filled green badge that reads "Imported, In Use".
  const color = dataBacked ? 'green' : inUse ? 'blue' : 'red';
  const Icon = dataBacked ? Grid3x3 : Pencil;
  return (
    <Button
      size="xs"
      color={color}
      variant={dataBacked && !inUse ? 'outline' : 'filled'}
      leftSection={(dataBacked || inUse) && <Icon size={14} />}
      onClick={() => dispatch(selectObjectsInUse(name))}
    >
      {dataBacked ? `${source}, ${use}` : use}
    </Button>
  );
};

/** A column that nothing uses may have its name from a row that was no header, or the other way round. */
const HeaderRowNote = ({ variable }: { variable: VariableRecord }) => {
  const { dispatch } = useAppStore();
  const isFile = useIsFile();
  // True when the data have no title line. The button asks for the opposite: when this is true,
  // "Use Header Row" dispatches `setIgnoreHeader(false)`.
  const isIgnored = useAppState(({ dataImport }) => !hasTitleLine(dataImport));
  // Just the first row can show a title mistaken for data, or data mistaken for a title. With
  // another row selected, the question and its button are left out and the general advice stays.
  const isFirstRow = useAppState(({ dataImport }) => dataImport.selectedRow === 0);
  // A column in use is taken to have the right name, so the note is kept for unused ones from a
  // file. The hooks come before this return, as React needs them in the same order at each render.
  if (!variable.dataBacked || variable.inUse || !isFile) return null;
  return (
    <Alert color={isIgnored ? 'amber' : 'green'} p="sm">
      The variable name "{variableRecordToCompoundName(variable)}" should represent an entire column of
      imported data.
      {isFirstRow && (
        <>
          {' '}
          {isIgnored
            ? `If the first row value "${variable.value ?? ''}" is the variable name, click:`
            : 'If this value needs to be printed, click:'}
          <Button
            mt={8}
            fullWidth
            color={isIgnored ? 'green' : 'amber'}
            onClick={() => dispatch(setIgnoreHeader(!isIgnored))}
          >
            {isIgnored ? 'Use Header Row' : 'Use Generic Names'}
          </Button>
        </>
      )}
    </Alert>
  );
};
