import { type ComponentProps, type RefObject, useLayoutEffect, useRef } from 'react';
import { useAppState } from '../../widgets/appStore';
import { renderDimensionField } from '../../widgets/DimensionField';
import { useField } from '../../widgets/form/FormScope';
import { isDimensionText } from '../../widgets/numberTexts';
import type { Settle } from './measures';

interface MeasureFieldProps
  extends Pick<
    ComponentProps<typeof renderDimensionField>,
    'placeholder' | 'leftLabel' | 'disabled' | 'onEnter' | 'isUnitPassedOver'
  > {
  readonly inputRef?: RefObject<HTMLInputElement | null>;
  readonly name: string;
  readonly settle: Settle;
}

/** A measure of the label, in the design's unit. */
export const MeasureField = ({ name, settle, inputRef, ...field }: MeasureFieldProps) => {
  const { value, change } = useField(name);
  const unit = useField('metric');
  // The unit shows when the measures have changed with it, but what is typed by then is meant in the new one.
  const isMetric = useAppState(({ labelConfig }) => labelConfig.metric);
  const before = useRef<string | null>(null);
  const text = String(value ?? '');
  const typed = useRef<string | null>(null);
  const fallback = useRef<HTMLInputElement>(null);
  const input = inputRef ?? fallback;
  // A measure that changes with the unit is selected anew: what is typed next still replaces it.
  useLayoutEffect(() => {
    if (document.activeElement === input.current && text !== typed.current) input.current?.select();
  }, [text, input]);
  const leave = () => {
    const isTyped = typed.current === text;
    const settled = settle(text, { isMetric: isTyped ? unit.value : isMetric, before: before.current });
    if (String(settled ?? '') !== text || (text === '' && settled !== value)) change(settled);
  };
  return renderDimensionField({
    ...field,
    value,
    isMetric,
    hasError: settle('', { isMetric, before: 'kept' }) === 'kept' && text === '',
    onClick: () => unit.change(!isMetric),
    inputRef: input,
    onChange: (text) => {
      if (!isDimensionText(text, unit.value)) return;
      typed.current = text;
      change(text);
    },
    onFocus: ({ currentTarget }) => {
      before.current = text;
      typed.current = null;
      currentTarget.select();
    },
    onBlur: leave,
  });
};
