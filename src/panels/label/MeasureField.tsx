import { type ComponentProps, useRef } from 'react';
import { useAppState } from '../../widgets/appStore';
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
  const { change: changeUnit } = useField('metric');
  // The unit changes together with the measures.
  const isMetric = useAppState(({ labelConfig }) => labelConfig.metric);
  const before = useRef<string | null>(null);
  const text = String(value ?? '');
  const leave = () => {
    const settled = settle(text, { isMetric, before: before.current });
    if (String(settled ?? '') !== text || (text === '' && settled !== value)) change(settled);
  };
  return renderDimensionField({
    ...field,
    value,
    isMetric,
    hasError: settle('', { isMetric, before: 'kept' }) === 'kept' && text === '',
    onClick: () => changeUnit(!isMetric),
    onChange: (typed) => isDimensionText(typed, isMetric) && change(typed),
    onFocus: ({ currentTarget }) => {
      before.current = text;
      currentTarget.select();
    },
    onBlur: leave,
  });
};
