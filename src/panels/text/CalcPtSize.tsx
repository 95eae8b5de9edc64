import { TextInput } from '@mantine/core';
import { type KeyboardEvent, useRef } from 'react';
import { leadingNumber } from '../../lib/numbers';
import { useField } from '../../widgets/form/FormScope';
import { useDraft } from '../../widgets/useDraft';
import { isPointSizeText, steppedPointSize } from './pointSizes';

/** The size of the text in points. */
export const CalcPtSize = ({ onFocus }: { onFocus: () => void }) => {
  const { value, change } = useField('calcPtSize');
  const { draft, begin, end } = useDraft(value);
  const text = draft ?? String(value ?? '');
  const textBefore = useRef('');

  const type = (typed: string) => {
    if (!isPointSizeText(typed)) return;
    // On the way to a number the text keeps its size.
    if (Number.isNaN(leadingNumber(typed))) begin(typed, value);
    else change(typed);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    // Never an order to delete the object.
    if (event.key === 'Backspace') event.stopPropagation();
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
    event.preventDefault();
    const stepped = steppedPointSize(text, event.key === 'ArrowUp' ? 1 : -1);
    if (stepped) change(stepped);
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
      onBlur={() => {
        if (text === '') change(textBefore.current);
        end();
      }}
    />
  );
};
