/*
 * Draws a text field with a unit button, once as a plain function for callers that hold the value
 * themselves and once bound to a setting of the form. The bound one filters each keystroke, stores
 * the text as typed and brings it into its settled form when the focus leaves.
 */
import { Button } from '@mantine/core';
import type { FocusEvent, Ref } from 'react';
import { useField } from './form/FormScope';
import { type CaptionProps, LabeledInput } from './LabeledInput';
import { isDimensionText, settledDimension } from './numberTexts';
import { OrvPopper } from './OrvPopper';

interface DimensionInputProps extends CaptionProps {
  readonly value: string | number | null;
  readonly onChange: (text: string) => void;
  readonly onFocus?: (event: FocusEvent<HTMLInputElement>) => void;
  readonly onBlur?: () => unknown;
  readonly hasError?: boolean;
  readonly placeholder: string;
  /**
   * Picks the button's face and its help. No value is converted here when the unit changes; that
   * is left to `onClick`.
   */
  readonly isMetric: boolean;
  readonly onEnter?: () => void;
  /** Called by the unit's button. */
  readonly onClick: () => void;
  /** The next field has the same unit, and its button. */
  readonly isUnitPassedOver?: boolean;
  readonly disabled?: boolean;
  readonly inputRef?: Ref<HTMLInputElement>;
}

/** A measure with its unit. */
export const renderDimensionField = ({
  value,
  onChange,
  onEnter,
  onClick,
  isMetric,
  isUnitPassedOver,
  hasError = false,
  inputRef,
  ...field
}: DimensionInputProps) => (
  <LabeledInput
    {...field}
    ref={inputRef}
    inputMode="decimal"
    value={value ?? ''}
    error={hasError}
    onChange={({ currentTarget }) => onChange(currentTarget.value)}
    onKeyDown={({ key }) => key === 'Enter' && onEnter?.()}
  >
    <OrvPopper
      // Beside it, it would hide what has just been typed.
      position="top right"
      content={`Click to use ${isMetric ? 'inches' : 'mm'}`}
    >
      <Button
        variant="default"
        w={66}
        px={0}
        c="gray.6"
        tabIndex={isUnitPassedOver ? -1 : undefined}
        disabled={field.disabled}
        onClick={onClick}
      >
        {isMetric ? 'mm' : 'inches'}
      </Button>
    </OrvPopper>
  </LabeledInput>
);

type DimensionFieldProps = Omit<DimensionInputProps, 'value' | 'onChange'> & { readonly name: string };

/** A measure of the form around it, as the text that was typed, or null. */
export const DimensionField = ({ name, ...field }: DimensionFieldProps) => {
  const { value, change } = useField(name);
  // A stored number becomes text, so 0 gives "0" and not null, and can be compared with the
  // settled text below.
  const text: string | null = value?.toString() ?? null;
  const settled = settledDimension(text);
  return renderDimensionField({
    ...field,
    value,
    // A refused text never reaches the form. As the field shows the form's value, the keystroke
    // then vanishes from it.
    onChange: (text) => isDimensionText(text, field.isMetric) && change(text),
    // With all of it selected, typing replaces the old measure.
    onFocus: ({ currentTarget }) => currentTarget.select(),
    // Writes only if settling alters the text, so merely passing through the field changes
    // nothing.
    onBlur: () => settled !== text && change(settled),
  });
};
