import type { ComboboxStore } from '@mantine/core';
import { useEffect, useRef } from 'react';
import { keepSelection, selectAll, selectText } from './selectText';

/**
 * The field of a list that is searched by typing. It shows the current option's text until something is searched
 * for, and what is typed replaces that text.
 */
export const useSearchField = (list: ComboboxStore, currentText: string, search: string | null) => {
  const input = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text is selected anew
  useEffect(() => {
    if (input.current && document.activeElement === input.current && search === null)
      selectAll(input.current);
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
