/*
 * Draws one variable as a labelled field and turns key presses into printing or moving on. The
 * variable's kind picks the input: a camera, a list or a growing text; all of them write through
 * the same form field. For the text input, the ref `fresh` ties the handlers together: focus and a
 * printing Enter set it, while a click, typing or another key without Ctrl or Alt clears it. As
 * long as it is set, a changed value gets selected again. The parent decides what printing and
 * going on mean.
 */
import { type KeyboardEvent, type MouseEvent, type Ref, useLayoutEffect, useRef } from 'react';
import { columnTitle } from '../../import/columnTitles';
import { charactersOf, ellipsisLength } from '../../lib/texts';
import type { VariableRecord } from '../../model/records';
import {
  CAMERA_DEVICE_ID_KEY,
  FORMAT_MAX_LENGTH_KEY,
  FORMAT_MAX_LENGTH_RIGHT_KEY,
  isCounter,
  KIND_PREFIX_CAMERA,
  KIND_PREFIX_FORMAT,
  KIND_PREFIX_LIST,
} from '../../model/variableKinds';
import { strictInputValueForFormat } from '../../variables/format';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { GrowingText } from '../../widgets/GrowingText';
import { OrvPopper } from '../../widgets/OrvPopper';
import { keepSelection } from '../../widgets/selectText';
import { isPhotoMissing } from '../camera/missingPhoto';
import { type Webcam, WebcamCapture } from '../camera/WebcamCapture';
import { HighestNumber } from '../HighestNumber';
import { VariableListSelector } from '../list/VariableListSelector';
import { Refusal } from '../Refusal';
import { labelOf } from '../variableNames';
import styles from './formView.module.css';
import { noteTyping } from './typedForm';

const LONGEST_LABEL = 25;

interface FormFieldProps {
  readonly variable: VariableRecord;
  readonly isDisabled: boolean;
  readonly isLast: boolean;
  /** Is given the camera of a camera variable. */
  readonly cameraRef: Ref<Webcam>;
  /**
   * Called in place of onPrint when Enter may print only from the last field and this isn't it.
   */
  readonly onNext: () => void;
  readonly onPrint: () => void;
}

/** One value of the label. Enter prints it, as the user has chosen. */
export const FormField = ({ variable, isDisabled, isLast, cameraRef, onNext, onPrint }: FormFieldProps) => {
  const field = useField(variable.name);
  const printsOnEnter = useAppState(({ ui }) => ui.formPrintOnEnter);
  const onlyLast = useAppState(({ ui }) => ui.formPrintOnEnterOnlyLast);
  const title = useAppState(({ dataImport }) => columnTitle(dataImport, variable.name));
  const isFormat = variable.kind === KIND_PREFIX_FORMAT;
  const length = isFormat ? lengthNote(variable, String(field.value ?? '')) : null;

  // An empty text skips the format, so that the field can be emptied whatever the format demands.
  const type = (text: string) =>
    field.change(isFormat && text !== '' ? strictInputValueForFormat(text, variable.config) : text);
  /** All is selected, for the next value: the first click keeps it so, only another one places the cursor. */
  const fresh = useRef<HTMLTextAreaElement | null>(null);
  // Selects the whole text and remembers the input, so that the effect below can select again once
  // the value changes.
  const renew = (input: HTMLTextAreaElement) => {
    input.select();
    fresh.current = input;
  };
  // A printed counter shows its next number: a tag that is scanned now must not stand behind it.
  useLayoutEffect(() => {
    // Selects only while the input shows the new value and still has the focus; a field that was
    // left must not be touched.
    const isShown = fresh.current?.value === String(field.value ?? '');
    if (isShown && fresh.current === document.activeElement) fresh.current?.select();
  }, [field.value]);
  const onClick = ({ currentTarget }: MouseEvent<HTMLTextAreaElement>) => {
    const { selectionStart, selectionEnd } = currentTarget;
    // A click that left a mere cursor selects all again, but a range that was dragged stays.
    // Clearing the ref afterwards lets the second click place the cursor.
    if (fresh.current && selectionStart === selectionEnd) currentTarget.select();
    fresh.current = null;
  };
  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    // With Alt or Ctrl, Enter prints from any field, whatever the two options say.
    const isForced = event.altKey || event.ctrlKey;
    // Who saves in between still means the next value.
    if (!isForced) fresh.current = null;
    // An Enter during composition only confirms the characters of an input method, so it must not
    // print.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    // Returns before preventDefault, so that Shift+Enter, or Enter while the option is off, still
    // breaks the line.
    if (!isForced && (event.shiftKey || !printsOnEnter)) return;
    event.preventDefault();
    // One press is one label, however long the key is held.
    if (event.repeat) return;
    // Must come before the print: a plain Enter has just cleared `fresh`, and the effect needs it
    // to select the value that follows.
    renew(event.currentTarget);
    if (!isForced && onlyLast && !isLast) onNext();
    else onPrint();
  };

  return (
    <div className={styles.field} data-counter={isCounter(variable) || undefined}>
      <FieldLabel text={title ?? labelOf(variable).replaceAll('_', ' ')} note={length} />
      {variable.kind === KIND_PREFIX_CAMERA ? (
        <WebcamCapture
          ref={cameraRef}
          cameraId={variable.config[CAMERA_DEVICE_ID_KEY]}
          onCapture={field.change}
          isPhotoMissing={!variable.dataBacked && isPhotoMissing(field.value)}
        />
      ) : variable.kind === KIND_PREFIX_LIST ? (
        <VariableListSelector variable={variable} field={field} disabled={isDisabled} />
      ) : (
        <GrowingText
          variant="unstyled"
          classNames={{ input: styles.value }}
          aria-label={labelOf(variable)}
          data-history=""
          minRows={1}
          maxRows={6}
          placeholder="Value"
          disabled={isDisabled}
          value={field.value ?? ''}
          onFocus={({ currentTarget }) => renew(currentTarget)}
          onMouseUp={(event) => fresh.current && keepSelection(event)}
          onClick={onClick}
          // Unlike a change, also told of a text that replaces its like.
          onInput={() => {
            // Ctrl+V passes onKeyDown with `fresh` still set. Without this the effect would select
            // the pasted text, and the next key would replace it.
            fresh.current = null;
            noteTyping(variable.name);
          }}
          onChange={({ currentTarget }) => type(currentTarget.value)}
          onKeyDown={onKeyDown}
        />
      )}
      {!isDisabled && <HighestNumber variable={variable} />}
      <Refusal variable={variable} />
    </div>
  );
};

interface LengthNote {
  readonly text: string;
  /** What is typed from now on gets lost. */
  readonly isFull: boolean;
}

/**
 * Says how far a limited text has come. With a limit of 10, "abc" gives " (3 of 10)", and ten
 * characters give " (Maximum length 10)". An empty text gives no note.
 */
const lengthNote = ({ config }: VariableRecord, value: string): LengthNote | null => {
  // Without a limit in the config this is NaN. The negated test below catches that as well as 0,
  // where `most <= 0` would let NaN through.
  const most = Number(config[FORMAT_MAX_LENGTH_KEY]);
  const { length } = charactersOf(value);
  if (!(most > 0) || length === 0) return null;
  if (length < most) return { text: ` (${length} of ${most})`, isFull: false };
  return { text: ` (Maximum length ${most})`, isFull: !config[FORMAT_MAX_LENGTH_RIGHT_KEY] };
};

/**
 * Adds the note after the shortened text, so that the note is never cut. Only a title longer than
 * 25 gets the popper with its full text.
 */
const FieldLabel = ({ text, note }: { text: string; note: LengthNote | null }) => {
  const label = (
    <div className={styles.label} data-full={note?.isFull || undefined}>
      {ellipsisLength(text, LONGEST_LABEL)}
      {note?.text}
    </div>
  );
  if (text.length <= LONGEST_LABEL) return label;
  return (
    <OrvPopper hoverable content={text}>
      {label}
    </OrvPopper>
  );
};
