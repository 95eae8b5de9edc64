/*
 * Ties a text input to a form field that holds a fraction: text that parses is stored at once,
 * while a draft of what was typed is shown in place of the formatted value.
 */
import { useField } from './form/FormScope';
import { type CaptionProps, LabeledInput } from './LabeledInput';
import { fractionFromText, percentText } from './numberTexts';
import { useDraft } from './useDraft';

interface PercentageFieldProps extends CaptionProps {
  readonly name: string;
  readonly placeholder: string;
}

/** A fraction that is typed and shown as a percentage. */
export const PercentageField = ({ name, ...field }: PercentageFieldProps) => {
  const { value, change } = useField(name);
  const { draft, begin, end } = useDraft(value);
  return (
    <LabeledInput
      {...field}
      inputMode="decimal"
      rightSection="%"
      value={draft ?? percentText(value)}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onChange={({ currentTarget }) => {
        const fraction = fractionFromText(currentTarget.value);
        // Neither field nor draft changes here, so the box keeps its former text.
        if (fraction === undefined) return;
        change(fraction);
        // Keeps leading digits and dots, "12.5%" as "12.5"; the pattern also matches nothing, so
        // the result is never null.
        begin(/^[\d.]*/.exec(currentTarget.value)![0], fraction);
      }}
      onBlur={() => {
        end();
        // Only an empty text becomes null; a zero stays.
        if (value === '') change(null);
      }}
    />
  );
};
