import { TextInput } from '@mantine/core';
import { type KeyboardEvent, useRef } from 'react';
import { leadingNumber } from '../../lib/numbers';
import { ELEMENT_TEXT } from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { useDraft } from '../../widgets/useDraft';
import { isPointSizeText, steppedPointSize } from './pointSizes';

/** The size of the text in points. */
export const CalcPtSize = ({ onFocus }: { onFocus: () => void }) => {
  const { value, change } = useField('calcPtSize');
  const { draft, begin, end } = useDraft(value);
  const text = draft ?? String(value ?? '');
  const textBefore = useRef('');
  // With several texts selected each change asks for which of them it is meant: only once, for the whole number.
  const asksFirst = useAppState(
    ({ canvasRecord }) =>
      canvasRecord.present.objects.filter(({ selected, type }) => selected && type === ELEMENT_TEXT).length >
      1,
  );

  const type = (typed: string) => {
    if (!isPointSizeText(typed)) return;
    // On the way to a number the text keeps its size.
    if (asksFirst || Number.isNaN(leadingNumber(typed))) begin(typed, value);
    else change(typed);
  };
  const settle = () => {
    if (text === '') change(textBefore.current);
    else if (!Number.isNaN(leadingNumber(text)) && draft !== null) change(text);
    end();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Never an order to delete the object.
    if (event.key === 'Backspace') event.stopPropagation();
    if (event.key === 'Enter') settle();
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
    event.preventDefault();
    const stepped = steppedPointSize(text, event.key === 'ArrowUp' ? 1 : -1);
    if (stepped) type(stepped);
  };
  return (
    <TextInput
      aria-label="Size"
      placeholder="Size"
      inputMode="decimal"
      rightSection="pt"
      value={text}
      onFocus={({ currentTarget }) => {
        textBefore.current = text;
        currentTarget.select();
        onFocus();
      }}
      onChange={({ currentTarget }) => type(currentTarget.value)}
      onKeyDown={onKeyDown}
      onBlur={settle}
    />
  );
};
