/*
 * Lets a script be written and runs it against the current state after each change, with its
 * result, error and console lines shown below. The editor's undoable text is what the field shows
 * and what is run; each edit, undo or redo also goes to `change`, so the stored script follows.
 * The context the script can read appears in a side panel while the field is worked in.
 */
import { Alert, Loader } from '@mantine/core';
import { Redo2, Undo2 } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useMemo, useState } from 'react';
import { shortcutKey } from '../../../desktop/window/shortcutKey';
import { getScriptContext, type ScriptContextLocation } from '../../../variables/scriptContext';
import { useAppState, useAppStore } from '../../../widgets/appStore';
import { GrowingText } from '../../../widgets/GrowingText';
import { IconButton } from '../../../widgets/IconButton';
import { OrvPopper } from '../../../widgets/OrvPopper';
import { useLasting } from '../../../widgets/useLasting';
import { WithSidePanel } from '../WithSidePanel';
import { runLive, type ScriptOutcome } from './liveRun';
import { safeStringify } from './safeStringify';
import styles from './script.module.css';
import { useUndoableState } from './useUndoableState';

interface ScriptEditorProps {
  /** The stored text. It is read once: from then on the editor has its own. */
  readonly js: string;
  /**
   * Gets the whole text at each keystroke, and again after an undo or redo.
   */
  readonly change: (js: string) => void;
  /**
   * Selects the context the script is given, both for the run and for the panel.
   */
  readonly contextLocation: ScriptContextLocation;
}

/**
 * The type asks for an entry for each location, so a new location won't compile until it is named
 * here.
 */
const resultNames: Readonly<Record<ScriptContextLocation, string>> = {
  Variable: "the variable's value",
  PrintLog: 'the line of the print log',
};

/** Where a script is written. What it does with the shown row is seen at once. */
export const ScriptEditor = ({ js, change, contextLocation }: ScriptEditorProps) => {
  const text = useUndoableState(js);
  const { outcome, isRunning } = useLiveRun(contextLocation, text.state);
  const isLong = useLasting(isRunning);

  // Undo and redo move within the editor's own history and pass the text they return to `change`.
  // Without that, the stored script would differ from the one shown.
  const undo = () => change(text.undo());
  const redo = () => change(text.redo());
  const onKeyDown = (event: KeyboardEvent) => {
    // Ctrl or Cmd with Z undoes, and with Shift added it redoes. Other keys go on to the field
    // untouched.
    if (!(event.ctrlKey || event.metaKey) || shortcutKey(event) !== 'z') return;
    // Keeps the browser's own undo of the field from running beside the editor's history.
    event.preventDefault();
    if (event.shiftKey) redo();
    else undo();
  };

  return (
    <div className={styles.editor}>
      <div className={styles.frame}>
        <div className={styles.bar}>
          <span className={styles.tag}>JavaScript ES6</span>
          {isLong && <Loader size={16} aria-label="Running" />}
          <IconButton
            size={26}
            radius="xl"
            name="Undo"
            icon={Undo2}
            disabled={text.index === 0}
            onClick={undo}
          />
          <IconButton
            size={26}
            radius="xl"
            name="Redo"
            icon={Redo2}
            disabled={text.index === text.lastIndex}
            onClick={redo}
          />
        </div>
        <WithSidePanel label="context" width={316} panel={<ContextText contextLocation={contextLocation} />}>
          <GrowingText
            variant="unstyled"
            classNames={{ input: styles.text }}
            aria-label="Script"
            minRows={6}
            maxRows={20}
            spellCheck={false}
            autoCorrect="off"
            autoCapitalize="off"
            autoComplete="off"
            value={text.state}
            onKeyDown={onKeyDown}
            onChange={({ currentTarget: { value } }) => {
              // Both are needed: the first updates the field and its history, the second the
              // stored script.
              text.setState(value);
              change(value);
            }}
          />
        </WithSidePanel>
      </div>
      <p className={styles.help}>
        Set <code>context.result</code> for {resultNames[contextLocation]}. <EnvironmentHelp />
      </p>
      <div className={styles.outcome}>
        <Outcome {...outcome} />
      </div>
    </div>
  );
};

/**
 * The outcome before the first run has ended. It has no error, result or logs, so no pane is
 * shown.
 */
const nothing: ScriptOutcome = { logs: [] };

/** What the script does, again after each change of its text or of what it reads. */
const useLiveRun = (location: ScriptContextLocation, source: string) => {
  const { getState } = useAppStore();
  // These three aren't handed to the run, which takes the whole state from `getState()`. They are
  // selected so that a change of the record, the chosen row or the data starts the effect again.
  const record = useAppState(({ canvasRecord }) => canvasRecord.present);
  const row = useAppState(({ dataImport }) => dataImport.selectedRow);
  const data = useAppState(({ dataImport }) => dataImport.data);
  const [outcome, setOutcome] = useState(nothing);
  const [isRunning, setRunning] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the script reads the variables and the rows
  useEffect(() => {
    // Belongs to this one run. If a slow run for an older text ends after a newer run has started,
    // its flag is already false and its outcome is dropped.
    let isCurrent = true;
    setRunning(true);
    runLive(location, getState(), source).then((ended) => {
      if (!isCurrent) return;
      setRunning(false);
      // A run may end without an outcome; the previous one then stays on screen, though the run
      // counts as finished.
      if (ended) setOutcome(ended);
    });
    // Runs before the next effect and when the editor goes away, so a late run sets no state in
    // either case. It doesn't stop the script itself.
    return () => {
      isCurrent = false;
    };
  }, [location, source, record, row, data, getState]);
  return { outcome, isRunning };
};

/**
 * Shared by the result and the context, so both are laid out alike.
 */
const INDENT = 3;

/**
 * The three panes don't exclude each other: logs can stand below an error. Only null and undefined
 * count as no result, so 0, false and an empty string get a pane.
 */
const Outcome = ({ result, error, logs }: ScriptOutcome) => (
  <>
    {error && (
      <Pane color="red">
        {error.message}
        {error.line && `\nLine ${error.line}`}
      </Pane>
    )}
    {result !== undefined && result !== null && (
      <Pane color="green" title="context.result">
        {safeStringify(result, INDENT)}
      </Pane>
    )}
    {logs.length > 0 && (
      <Pane color="amber" title="console">
        {logs.map((line) => `| ${line}`).join('\n')}
      </Pane>
    )}
  </>
);

/**
 * An error has the role "alert", which screen readers announce at once; the other panes are a
 * "status" and wait their turn.
 */
const Pane = ({ color, title, children }: { color: string; title?: string; children: ReactNode }) => (
  <Alert color={color} title={title} p="sm" role={color === 'red' ? 'alert' : 'status'}>
    <pre className={styles.output}>{children}</pre>
  </Alert>
);

/** A window would stand still over the text of many thousand rows. */
const MOST_CHARACTERS = 50_000;
/** Even empty ones fill that text. */
const MOST_ROWS = 5000;

/**
 * The side panel mounts this only while it is open, so the context isn't turned into text for a
 * closed panel.
 */
const ContextText = ({ contextLocation }: Pick<ScriptEditorProps, 'contextLocation'>) => {
  const { getState } = useAppStore();
  const record = useAppState(({ canvasRecord }) => canvasRecord.present);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the context is made of the record
  const text = useMemo(() => {
    // The rows are taken out and put back as the last entry. When the text is cut at its maximum
    // length, the other entries therefore come before the rows and aren't pushed out by them.
    // Cutting the rows first also keeps a large import from being written out in full just to be
    // thrown away.
    const { data, ...context } = getScriptContext(contextLocation, getState());
    return safeStringify({ ...context, data: data?.slice(0, MOST_ROWS) }, INDENT) ?? '';
  }, [contextLocation, record, getState]);
  return (
    <>
      <h3>context:</h3>
      <pre className={styles.context}>
        {text.length > MOST_CHARACTERS ? `${text.slice(0, MOST_CHARACTERS)}\n…` : text}
      </pre>
    </>
  );
};

/**
 * Text for the help popup only: an entry here doesn't give scripts a new function.
 */
const environment = [
  ['console.log()', 'for debugging.'],
  ['stringReplaceAll(input, substring, replacement)', 'to replace all occurrences of a substring.'],
  ['momentFormat(dateString, format)', 'to write a date in a format, with the tokens of date variables.'],
  ['fs.existsSync(filePath)', 'to check if a file exists.'],
];

/**
 * The negative tab index keeps the word out of the tab order, while a click can still focus it.
 */
const EnvironmentHelp = () => (
  <OrvPopper
    position="bottom center"
    content={
      <ul className={styles.environment}>
        {environment.map(([call, note]) => (
          <li key={call}>
            <code>{call}</code> {note}
          </li>
        ))}
      </ul>
    }
  >
    <code tabIndex={-1}>Environment</code>
  </OrvPopper>
);
