import type { ComboboxStore } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { keepSelection, selectText } from './selectText';

/**
 * The field of a list that is searched by typing. It shows the current option's text until something is searched
 * for, and what is typed replaces that text.
 */
export const useSearchField = (list: ComboboxStore, currentText: string, search: string | null) => {
  const input = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text is selected anew
  useEffect(() => {
    if (document.activeElement === input.current && search === null) input.current?.select();
  }, [currentText, search]);
  return {
    ref: input,
    value: search ?? currentText,
    onClick: (event: React.MouseEvent<HTMLInputElement>) => {
      if (search === null) selectText(event);
      list.openDropdown();
    },
    onMouseUp: keepSelection,
    onFocus: selectText,
    onBlur: () => list.closeDropdown(),
  };
};
