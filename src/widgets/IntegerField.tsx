/*
 * Binds a text field to a number of the form: each keystroke is parsed, and only what parses is
 * stored, so the field falls back to the last good value otherwise.
 */
import { useField } from './form/FormScope';
import { type CaptionProps, LabeledInput } from './LabeledInput';
import { integerFromText } from './numberTexts';

interface IntegerFieldProps extends CaptionProps {
  readonly name: string;
  readonly placeholder: string;
  readonly maxInt: number;
}

/** A whole number from 0 to `maxInt`, or null. */
export const IntegerField = ({ name, maxInt, ...field }: IntegerFieldProps) => {
  const { value, change } = useField(name);
  return (
    <LabeledInput
      {...field}
      inputMode="numeric"
      value={value ?? ''}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onChange={({ currentTarget }) => {
        // Only undefined means refused; null is stored too, and shows as an empty field.
        const typed = integerFromText(currentTarget.value, maxInt);
        if (typed !== undefined) change(typed);
      }}
    />
  );
};
