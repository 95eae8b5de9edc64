import { useMemo } from 'react';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { OrvSelect } from '../../widgets/OrvSelect';
import type { SelectOption } from '../../widgets/selectOptions';

/** Chooses the font of the text. */
export const FontList = ({ onOpen }: { onOpen: () => void }) => {
  const { data, sorted } = useAppState(({ fonts }) => fonts);
  const field = useField('fontId');
  const options = useMemo(
    () => sorted.map((id, index): SelectOption => ({ label: data[id]!.name, value: id, index })),
    [data, sorted],
  );
  const chosenId = data[field.value]?.canonical ?? field.value;
  return (
    <OrvSelect
      field={field}
      options={options}
      defaultValue={options.find(({ value }) => value === chosenId) ?? options[0]}
      label="Font"
      placeholder="Fonts Not Available"
      onOpen={onOpen}
    />
  );
};
