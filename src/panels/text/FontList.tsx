/*
 * Turns the fonts of the app state into the options of one select, bound to the form field fontId.
 * The sorted ids set the order, and each id is looked up in data for its label and again for its
 * row.
 */
import { useMemo } from 'react';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { OrvSelect } from '../../widgets/OrvSelect';
import type { SelectOption } from '../../widgets/selectOptions';
import { FontOption } from './FontOption';

/** Chooses the font of the text. */
export const FontList = ({ onOpen }: { onOpen: () => void }) => {
  const { data, sorted } = useAppState(({ fonts }) => fonts);
  const defaultFont = useAppState(({ settings }) => settings.DEFAULT_FONT);
  const field = useField('fontId');
  // Every id in sorted needs a record in data, because the name is read without a check.
  const options = useMemo(
    () => sorted.map((id, index): SelectOption => ({ label: data[id]!.name, value: id, index })),
    [data, sorted],
  );
  /** A font has an older id, too. */
  const idOf = (id: string): string => data[id]?.canonical ?? id;
  // An id without a record stays as it is and matches no option, so the select starts at the first
  // one.
  const selectedId = idOf(field.value);
  const defaultId = idOf(defaultFont);
  return (
    <OrvSelect
      field={field}
      options={options}
      defaultValue={options.find(({ value }) => value === selectedId) ?? options[0]}
      label="Font"
      placeholder="Fonts Not Available"
      renderOption={({ value }) => (
        <FontOption
          key={String(value)}
          font={data[String(value)]!}
          isDefault={value === defaultId}
          isSelected={value === selectedId}
        />
      )}
      onOpen={onOpen}
    />
  );
};
