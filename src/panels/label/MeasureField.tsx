import { type ComponentProps, useRef } from 'react';
import { renderDimensionField } from '../../widgets/DimensionField';
import { useField } from '../../widgets/form/FormScope';
import { isDimensionText } from '../../widgets/numberTexts';
import type { Settle } from './measures';

interface MeasureFieldProps
  extends Pick<
    ComponentProps<typeof renderDimensionField>,
    'placeholder' | 'leftLabel' | 'disabled' | 'onEnter' | 'inputRef'
  > {
  readonly name: string;
  readonly settle: Settle;
}

/** A measure of the label, in the design's unit. */
export const MeasureField = ({ name, settle, ...field }: MeasureFieldProps) => {
  const { value, change } = useField(name);
  const metric = useField('metric');
  const before = useRef<string | null>(null);
  const text = String(value ?? '');
  const leave = () => {
    const settled = settle(text, { isMetric: metric.value, before: before.current });
    if (String(settled ?? '') !== text || (text === '' && settled !== value)) change(settled);
  };
  return renderDimensionField({
    ...field,
    value,
    isMetric: metric.value,
    hasError: settle('', { isMetric: metric.value, before: 'kept' }) === 'kept' && text === '',
    onClick: () => metric.change(!metric.value),
    onChange: (typed) => isDimensionText(typed, metric.value) && change(typed),
    onFocus: ({ currentTarget }) => {
      before.current = text;
      currentTarget.select();
    },
    onBlur: leave,
  });
};
