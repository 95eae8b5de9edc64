import { Select } from '@mantine/core';
import { ChevronDown } from 'lucide-react';
import { keepSelection, selectText } from '../../widgets/selectText';
import { AllLocales } from './AllLocales';

interface LocaleDropdownProps {
  readonly locale: string;
  readonly onChange: (locale: string) => void;
}

/** Chooses the language of dates. A locale of the system that is not in the list shows no choice. */
export const LocaleDropdown = ({ locale, onChange }: LocaleDropdownProps) => (
  <Select
    label="Locale"
    searchable
    selectFirstOptionOnChange
    allowDeselect={false}
    maxDropdownHeight={240}
    rightSection={<ChevronDown />}
    rightSectionPointerEvents="none"
    data={AllLocales}
    value={AllLocales.some(({ value }) => value === locale) ? locale : null}
    onChange={(chosen) => chosen && onChange(chosen)}
    // What is typed replaces the chosen language instead of following it.
    onClick={selectText}
    onMouseUp={keepSelection}
  />
);
