import { Combobox, TextInput, useVirtualizedCombobox } from '@mantine/core';
import { lruMemoize } from '@reduxjs/toolkit';
import { useVirtualizer } from '@tanstack/react-virtual';
import { ChevronDown } from 'lucide-react';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useMemo, useRef, useState } from 'react';
import type { Field } from './form/FormScope';
import { OrvPopper } from './OrvPopper';
import styles from './OrvSelect.module.css';
import {
  bestMatch,
  listHeight,
  matchingOptions,
  meantOption,
  openingOffset,
  type SelectOption,
  textOf,
} from './selectOptions';
import { useSearchField } from './useSearchField';

export interface OrvSelectProps {
  readonly field: Field;
  readonly options: readonly SelectOption[];
  /** The current option. */
  readonly defaultValue?: SelectOption;
  readonly label?: string;
  readonly placeholder?: string;
  readonly matchFromStart?: boolean;
  readonly caseSensitive?: boolean;
  /** Draws an option's row; without it, its label stands there. */
  readonly renderOption?: (option: SelectOption) => ReactNode;
  /** Explains the option under the pointer, or else the one that the arrow keys have reached. */
  readonly renderHint?: (option: SelectOption) => ReactNode;
  /** A few letters at the end of the closed list. */
  readonly mark?: string;
  /** Stands above the rows, such as the names of their columns. */
  readonly heading?: ReactNode;
  /** Height of a row. */
  readonly height?: number;
  readonly onChangeValue?: (value: unknown) => void;
  /** Enter in the closed list, and with `onEnterSearchSelect` also when it has chosen an option. */
  readonly onEnter?: (() => void) | null;
  readonly onEnterSearchSelect?: boolean;
  /**
   * The first Enter takes no best match, only the one option that the text means, or one that the arrow keys have reached.
   * Told of each text that is searched for and of Enter where it isn't clear; null once something is chosen.
   */
  readonly onSearch?: (search: string | null, isEntered: boolean) => void;
  /** The arrow keys to the right (1) and left (-1) while nothing is searched for. */
  readonly onNext?: (step: 1 | -1) => void;
  readonly onOpen?: () => void;
  readonly onClose?: () => void;
  readonly autoFocus?: boolean;
}

/** A list for a form field that is searched by typing; it may hold thousands of options. */
export const OrvSelect = (props: OrvSelectProps) => {
  const { field, options, defaultValue: current, height = 35, onEnter, onNext } = props;
  const [search, setSearch] = useState<string | null>(null);
  const [highlighted, setHighlighted] = useState(-1);
  const id = useId();
  const { matchFromStart, caseSensitive } = props;
  /** Lists are long, and each key, each arrow and each drawing asks for the same. */
  const find = useMemo(
    () => lruMemoize((text: string) => matchingOptions(options, text, { matchFromStart, caseSensitive })),
    [options, matchFromStart, caseSensitive],
  );
  const found = search ? find(search) : options;
  // A field would drop line breaks and join the words.
  const currentText = current ? textOf(current).replaceAll('\n', ' ') : '';
  const mark = search === null && props.mark;

  const isExact = props.onSearch !== undefined;
  const isPointed = useRef(false);
  const point = (index: number) => {
    isPointed.current = index >= 0;
    setHighlighted(index);
  };
  const enterSearch = (text: string) => {
    const meant = meantOption(found, text);
    if (meant) return choose(meant, true);
    // The next Enter takes the highlighted one, but not this one.
    if (found.length > 0) queueMicrotask(() => point(highlighted));
    props.onSearch?.(text, true);
    // What is scanned next takes its place.
    searchField.ref.current?.select();
  };

  const choose = (option: SelectOption | undefined, byEnter = false) => {
    if (!option) return console.warn('OrvSelect onChange ignoring null');
    props.onSearch?.(null, byEnter);
    field.change(option.value);
    props.onChangeValue?.(option.value);
    combobox.closeDropdown();
    if (byEnter && props.onEnterSearchSelect) onEnter?.();
  };
  const combobox = useVirtualizedCombobox({
    totalOptionsCount: found.length,
    getOptionId: (index) => `${id}-${index}`,
    selectedOptionIndex: highlighted,
    setSelectedOptionIndex: point,
    onSelectedOptionSubmit: (index) => {
      if (!isExact || search === null || isPointed.current) choose(found[index], true);
    },
    onDropdownOpen: () => {
      setHighlighted(current ? options.indexOf(current) : 0);
      props.onOpen?.();
    },
    onDropdownClose: () => {
      setSearch(null);
      props.onClose?.();
    },
  });
  const { setListId } = combobox;
  // The field names its list from the first opening on.
  useEffect(() => setListId(id), [setListId, id]);
  const searchField = useSearchField(combobox, currentText, search);

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape') props.onSearch?.(null, false);
    if (event.key === 'Enter' && !event.repeat) {
      if (!combobox.dropdownOpened) onEnter?.();
      else if (isExact && search !== null && !isPointed.current) enterSearch(search);
    }
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key] as 1 | -1 | undefined;
    if (!step || !onNext || search) return;
    event.preventDefault();
    onNext(step);
  };

  return (
    <Combobox store={combobox} width={265} position="bottom-start" keepMounted={false}>
      <Combobox.Target withExpandedAttribute>
        <TextInput
          {...searchField}
          classNames={{ input: styles.face }}
          aria-label={props.label}
          placeholder={currentText || props.placeholder}
          autoFocus={props.autoFocus}
          error={Boolean(search) && found.length === 0}
          rightSection={
            options.length > 0 && (
              <>
                {mark && (
                  <span className="tag" style={{ marginInlineEnd: 6 }}>
                    {mark}
                  </span>
                )}
                <ChevronDown />
              </>
            )
          }
          rightSectionWidth={mark ? `calc(${mark.length}ch + 48px)` : undefined}
          rightSectionPointerEvents="none"
          onChange={({ currentTarget }) => {
            combobox.openDropdown();
            const { value } = currentTarget;
            setSearch(value);
            isPointed.current = false;
            props.onSearch?.(value, false);
            setHighlighted(bestMatch(find(value), value));
          }}
          onKeyDown={onKeyDown}
        />
      </Combobox.Target>
      <Combobox.Dropdown hidden={found.length === 0}>
        {props.heading && <Combobox.Header>{props.heading}</Combobox.Header>}
        <MenuList
          options={found}
          current={current}
          highlighted={highlighted}
          rowHeight={height}
          id={id}
          label={props.label}
          idOf={(index) => `${id}-${index}`}
          renderOption={props.renderOption ?? (({ label }) => label)}
          renderHint={props.renderHint}
          onChoose={choose}
        />
      </Combobox.Dropdown>
    </Combobox>
  );
};

interface MenuListProps {
  readonly options: readonly SelectOption[];
  readonly current?: SelectOption;
  readonly highlighted: number;
  readonly rowHeight: number;
  readonly id: string;
  readonly label?: string;
  readonly idOf: (index: number) => string;
  readonly renderOption: (option: SelectOption) => ReactNode;
  readonly renderHint?: (option: SelectOption) => ReactNode;
  readonly onChoose: (option: SelectOption) => void;
}

/** The options, of which only those in view are built. It opens at the current one. */
const MenuList = ({
  options,
  current,
  highlighted,
  rowHeight,
  id,
  label,
  idOf,
  renderOption,
  renderHint,
  onChoose,
}: MenuListProps) => {
  const list = useRef<HTMLDivElement>(null);
  const [pointed, setPointed] = useState<number | null>(null);
  const [hinted, setHinted] = useState<HTMLElement | null>(null);
  const hintedIndex = pointed ?? highlighted;
  const height = listHeight(options.length, rowHeight);
  const virtualizer = useVirtualizer({
    count: options.length,
    getScrollElement: () => list.current,
    estimateSize: () => rowHeight,
    initialRect: { width: 265, height },
    initialOffset: () => openingOffset(current, rowHeight, height),
    overscan: 4,
  });
  useEffect(() => {
    if (highlighted >= 0 && highlighted < options.length) virtualizer.scrollToIndex(highlighted);
  }, [highlighted, options.length, virtualizer]);
  // The keys have the last word until the pointer moves again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a newly highlighted option is explained
  useEffect(() => setPointed(null), [highlighted]);
  const hint = renderHint && options[hintedIndex] && renderHint(options[hintedIndex]);
  const items = (
    <Combobox.Options
      ref={list}
      id={id}
      aria-label={label}
      className={styles.list}
      style={{ height }}
      onMouseLeave={() => setPointed(null)}
    >
      <div style={{ height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ index, start }) => {
          const option = options[index]!;
          return (
            <Combobox.Option
              key={index}
              ref={index === hintedIndex ? setHinted : undefined}
              onMouseMove={() => setPointed(index)}
              id={idOf(index)}
              value={String(index)}
              active={option === current}
              selected={index === highlighted}
              aria-selected={option === current}
              className={styles.option}
              style={{ height: rowHeight, top: start }}
              onClick={() => onChoose(option)}
            >
              {renderOption(option)}
            </Combobox.Option>
          );
        })}
      </div>
    </Combobox.Options>
  );
  return (
    <>
      {items}
      {hint && <OrvPopper context={hinted} open={hinted !== null} content={hint} />}
    </>
  );
};
