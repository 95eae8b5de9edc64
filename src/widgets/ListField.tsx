/*
 * A button shows the chosen value and toggles a list of entries, drawn group by group. Options are
 * known to the combobox by their position in `entries`, and a submitted position is turned back
 * into the entry's value for the owner. The choice itself is not kept here: the mark moves only
 * when the owner passes a new `current`.
 */
import { Combobox, InputBase, useCombobox } from '@mantine/core';
import { Check, ChevronDown } from 'lucide-react';
import type { ComponentPropsWithRef, ReactNode } from 'react';
import styles from './ListField.module.css';
import { OrvPopper } from './OrvPopper';

export interface ListEntry<Value> {
  readonly value: Value;
  readonly text: ReactNode;
  /** Entries of one group follow each other under its title. */
  readonly group?: ListGroup;
}

/**
 * Groups are told apart by identity, so entries of one group must share the same object. Titles
 * serve as React keys and must differ.
 */
export interface ListGroup {
  readonly title: string;
  readonly help: string;
}

interface ListFieldProps<Value> extends Omit<ComponentPropsWithRef<'button'>, 'value'> {
  /** Says the whole meaning, such as "Print Darkness: 16". */
  readonly face: string;
  readonly entries: readonly ListEntry<Value>[];
  /** Without an entry of this value none is marked. */
  readonly current: Value;
  /** Also told when the current value is chosen again. */
  readonly onChoose: (value: Value) => void;
  /** Without a border, for a place that has one. */
  readonly isPlain?: boolean;
}

/** One of several values, chosen from a list that opens under its face. */
export const ListField = <Value,>({
  face,
  entries,
  current,
  onChoose,
  onClick,
  isPlain = false,
  ...button
}: ListFieldProps<Value>) => {
  const combobox = useCombobox({
    // Starts the arrow keys at the marked entry and scrolls to it.
    onDropdownOpen: () => combobox.updateSelectedOptionIndex('active', { scrollIntoView: true }),
    // The next opening starts without a leftover highlight.
    onDropdownClose: () => combobox.resetSelectedOption(),
  });
  // The combobox takes only strings as values, so the index stands for a value of whatever type.
  const option = ({ value, text }: ListEntry<Value>, index: number) => {
    // Strict equality: an object is marked only if it is the very same one.
    const isCurrent = value === current;
    return (
      <Combobox.Option
        key={index}
        value={String(index)}
        active={isCurrent}
        aria-selected={isCurrent}
        className={styles.entry}
      >
        {text}
        {isCurrent && <Check />}
      </Combobox.Option>
    );
  };
  return (
    <Combobox
      store={combobox}
      onOptionSubmit={(index) => {
        combobox.closeDropdown();
        // The index was made from this same list, so the entry exists.
        onChoose(entries[Number(index)]!.value);
      }}
    >
      <Combobox.Target targetType="button" withExpandedAttribute>
        <InputBase
          component="button"
          type="button"
          aria-label={face}
          pointer
          variant={isPlain ? 'unstyled' : undefined}
          className={`${styles.field} ${isPlain ? styles.plain : ''}`}
          rightSection={<ChevronDown />}
          rightSectionPointerEvents="none"
          {...button}
          onClick={(event) => {
            // This handler stands after the spread props and would replace the caller's, which is
            // therefore called by hand, before the list toggles.
            onClick?.(event);
            combobox.toggleDropdown();
          }}
        >
          {face}
        </InputBase>
      </Combobox.Target>
      <Combobox.Dropdown>
        <Combobox.Options className={styles.entries}>
          {groupsOf(entries).map((group) => {
            // Goes through the whole list for each group, so an index stays the position in
            // `entries`. With groups A, B, A, the first pass draws 0 and 2, the second draws 1.
            const options = entries.map((entry, index) =>
              entry.group === group ? option(entry, index) : null,
            );
            if (!group) return options;
            const title = <span className={styles.title}>{group.title}</span>;
            return (
              <Combobox.Group
                key={group.title}
                label={
                  <OrvPopper instantShow content={group.help}>
                    {title}
                  </OrvPopper>
                }
              >
                {options}
              </Combobox.Group>
            );
          })}
        </Combobox.Options>
      </Combobox.Dropdown>
    </Combobox>
  );
};

/**
 * A set keeps the order of first appearance: A, none, A, B gives A, none, B. Entries without a
 * group thus form one block, where the first of them stands.
 */
const groupsOf = (entries: readonly ListEntry<unknown>[]): readonly (ListGroup | undefined)[] => [
  ...new Set(entries.map(({ group }) => group)),
];
