import { ActionIcon, Alert, Group, Stack } from '@mantine/core';
import { CircleX, Printer } from 'lucide-react';
import { type FocusEvent, useEffect, useRef, useState } from 'react';
import { newestRowsTaken } from '../../actions/data/newestRows';
import { chooseSearched, noteSearch } from '../../datatable/source/chooseRow';
import { RowsHeading } from '../../datatable/source/RowsHeading';
import { SelectedRow } from '../../datatable/source/SelectedRow';
import { UI_TAB_DATA } from '../../model/constants';
import { standInNote } from '../../model/designPrinter';
import { misfitOf } from '../../model/misfit';
import { LabelsMissing } from '../../printjobs/PrintQueueActions';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { FormScope } from '../../widgets/form/FormScope';
import { IconButton } from '../../widgets/IconButton';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { Webcam } from '../camera/WebcamCapture';
import { variableForm } from '../variableForm';
import { FormField } from './FormField';
import { FormPrintOptions } from './FormPrintOptions';
import { clearableVariables, filteredVariables } from './formVariables';
import styles from './formView.module.css';
import { printCopyNow } from './printCopyNow';
import { clearForm } from './typedForm';

/** The list's search, or else a field that doesn't count by itself: a scanned code must not become the next number. */
const focusFirst = (form: HTMLElement | null): void => {
  const all = [...(form?.querySelectorAll<HTMLElement>('input:enabled, textarea:enabled') ?? [])];
  (all.find((field) => !field.closest('[data-counter]')) ?? all[0])?.focus();
};

/** What has the focus after a click, and has no use for letters. */
const TAKES_NO_TEXT =
  'body, [data-keys=label], :is(button, input[type=checkbox]):not([aria-haspopup], [role=menuitem], [role=dialog] *)';

/** A field for each variable that somebody types for one label, and the button that prints it. */
export const VariableForm = ({ isReadOnly = false }: { isReadOnly?: boolean }) => {
  const { dispatch } = useAppStore();
  const record = useAppState(({ canvasRecord }) => canvasRecord.present);
  const hasRows = useAppState(({ dataImport }) => dataImport.data.length > 0);
  const printerNote = useAppState((state) => {
    const { labelConfig, selectedPrinter } = state;
    return standInNote(state) ?? (selectedPrinter && misfitOf(labelConfig, selectedPrinter));
  });
  const clearsOnPrint = useAppState(({ ui }) => ui.formClearOnPrint);
  const whatEnterDoes = useAppState(({ ui }) => {
    if (!ui.formPrintOnEnter) return null;
    return ui.formPrintOnEnterOnlyLast ? 'Enter in the last field prints' : 'Enter prints';
  });
  const fields = useRef<HTMLDivElement>(null);
  const [refusal, setRefusal] = useState<string | null>(null);
  /** Stays until it is closed: who scans looks up only now and then. */
  const [missing, setMissing] = useState<readonly string[]>([]);
  const shown = filteredVariables(record);
  const hasClearable = clearableVariables(shown).length > 0;

  const cameras = useRef(new Map<string, Webcam | null>());
  const takePhoto = async (name: string, isKept: boolean) =>
    (await cameras.current.get(name)?.capture(isKept)) ?? null;

  const isShown = useAppState(({ ui }) => ui.tabIndex === UI_TAB_DATA);
  const hasFields = hasRows || shown.length > 0;
  const form = useRef<HTMLDivElement>(null);
  const button = useRef<HTMLButtonElement>(null);
  // Whoever comes here wants to type or to scan, except with the keys that go through the tabs.
  useEffect(() => {
    if (!isShown || !hasFields || document.querySelector('[role=tab]:focus-visible')) return;
    focusFirst(form.current);
  }, [isShown, hasFields]);

  /** Where somebody has typed last. */
  const typedIn = useRef<HTMLElement | null>(null);
  const noteTypedIn = ({ target }: FocusEvent<HTMLElement>) => {
    if (target.matches('input:not([type=checkbox]), textarea')) typedIn.current = target;
  };
  const goBack = () => (typedIn.current?.isConnected ? typedIn.current.focus() : focusFirst(form.current));
  // Who scans has the mouse where it was: after a click beside the fields, codes would get lost without a word.
  useEffect(() => {
    if (!isShown || !hasFields) return;
    const onKeyDown = ({ key, ctrlKey, altKey, metaKey }: KeyboardEvent) => {
      const isText = key.length === 1 && key !== ' ' && !ctrlKey && !altKey && !metaKey;
      if (isText && document.activeElement?.matches(TAKES_NO_TEXT)) goBack();
    };
    addEventListener('keydown', onKeyDown);
    return () => removeEventListener('keydown', onKeyDown);
  });
  const print = async (isListOpen = false) => {
    setRefusal(null);
    try {
      dispatch(chooseSearched(isListOpen));
      await dispatch(printCopyNow(!isReadOnly, takePhoto));
    } catch (error) {
      console.warn('Form View:', error);
      const { message } = error as Error;
      if (error instanceof LabelsMissing) setMissing((known) => [...known, message]);
      else setRefusal(message);
    }
  };
  /** Another program may have written the row a moment ago, and the list shows it a moment later. */
  const searchAgain = async (text: string) => {
    await newestRowsTaken();
    noteSearch(text);
    await print(true);
  };
  /** What is typed from now on belongs to the next label. */
  const printAndGoOn = () => {
    void print();
    if (!isReadOnly && clearsOnPrint) focusFirst(form.current);
  };
  /** A scanner sends the next code into the form, and its Enter must not press the button again. */
  const printByButton = (isByPointer: boolean) => {
    if (isByPointer) goBack();
    printAndGoOn();
  };
  const clear = () => {
    void dispatch(clearForm());
    focusFirst(form.current);
  };
  /** Where no text is typed, Enter has nowhere to go. */
  const focusField = (index: number) => fields.current?.children[index]?.querySelector('textarea')?.focus();

  return (
    <FormScope form={variableForm}>
      <Stack ref={form} gap={8} p={12} onFocus={noteTypedIn}>
        {hasRows && isReadOnly && <RowsHeading />}
        {hasRows && (
          // Whoever goes from the search to another place than the button has given it up.
          <search onBlur={({ relatedTarget }) => relatedTarget !== button.current && noteSearch(null)}>
            <SelectedRow
              autoFocusAndSelect
              height={44}
              onPrint={() => print()}
              onUnclear={searchAgain}
              refusal={refusal}
            />
          </search>
        )}
        <Stack ref={fields} gap={6}>
          {shown.map((variable, index) => (
            <FormField
              key={variable.name}
              variable={variable}
              isDisabled={isReadOnly}
              isLast={index === shown.length - 1}
              cameraRef={(camera) => void cameras.current.set(variable.name, camera)}
              onNext={() => focusField(index + 1)}
              onPrint={printAndGoOn}
            />
          ))}
        </Stack>
        {whatEnterDoes && !isReadOnly && shown.length > 0 && (
          <small className={styles.note}>{whatEnterDoes}</small>
        )}
        <div className={styles.refusals}>
          {missing.length > 0 && (
            <Alert
              color="red"
              role="alert"
              title="Not Printed"
              withCloseButton
              closeButtonLabel="Close"
              onClose={() => {
                setMissing([]);
                goBack();
              }}
            >
              {missing.join('\n')}
            </Alert>
          )}
          {refusal && (
            <Alert color="red" role="alert">
              {refusal}
            </Alert>
          )}
        </div>
        <Group gap={0} justify="space-between">
          <IconButton
            icon={CircleX}
            name="Clear Form"
            iconSize={20}
            size={44}
            radius="xl"
            variant="default"
            position="top left"
            style={{ visibility: hasClearable && !isReadOnly ? undefined : 'hidden' }}
            onClick={clear}
          />
          <OrvPopper hoverable content={<FormPrintOptions shown={shown} />}>
            <ActionIcon
              ref={button}
              size={44}
              radius="xl"
              variant="filled"
              color="blue"
              aria-label="Print Copy"
              // A double click asks for one label, too.
              onClick={({ detail }) => detail <= 1 && printByButton(detail === 1)}
            >
              <Printer size={20} />
            </ActionIcon>
          </OrvPopper>
        </Group>
        {printerNote && (
          <Alert color="amber" p="sm" role="status">
            {printerNote}
          </Alert>
        )}
        {shown.length < record.variablesCached.length && (
          <small className={styles.note}>
            Form View automatically hides unused, multiplication, scale, system and path variables.
          </small>
        )}
      </Stack>
    </FormScope>
  );
};

/** The same for whoever only chooses rows and prints them. */
export const ReadOnlyForm = () => <VariableForm isReadOnly />;
