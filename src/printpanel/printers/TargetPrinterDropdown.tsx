/*
 * Lets the user search for a printer and choose it from a grouped list. The choices and the
 * current selection are computed from the state on each render; typing filters them, and
 * submitting an option dispatches choosePrinter, whose change of the state then brings the new
 * text into the field. The search text is the only state kept here, apart from what the combobox
 * keeps about being open and about the highlighted option.
 */
import { Combobox, TextInput, useCombobox } from '@mantine/core';
import { Check, ChevronDown, FileText, type LucideIcon, Printer, Usb, Wifi } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { type PrinterKind, printerGroups } from '../../model/printerGroups';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { JoinedControls } from '../../widgets/FieldRow';
import { OrvPopper } from '../../widgets/OrvPopper';
import { useSearchField } from '../../widgets/useSearchField';
import { choosePrinter } from './choosePrinter';
import { PrinterChoiceHelp } from './PrinterChoiceHelp';
import { PrinterInfo } from './PrinterInfo';
import {
  chosenPrinterText,
  isChosen,
  kindOfSelection,
  type PrinterChoice,
  printerChoices,
  printerSelection,
} from './printerChoices';
import styles from './TargetPrinterDropdown.module.css';
import { UsbRefused } from './UsbRefused';

/**
 * Keyed by each kind, so that a new kind of printer doesn't compile until it has an icon.
 */
const icons: Readonly<Record<PrinterKind, LucideIcon>> = {
  preview: FileText,
  usb: Usb,
  system: Printer,
  network: Wifi,
};

/** Where the design prints: on a USB printer, or through the preview printer to a file or another printer. */
export const TargetPrinterDropdown = () => {
  const { dispatch } = useAppStore();
  const choices = printerChoices(useAppState(({ printers }) => printers));
  const selectedPrinter = useAppState((state) => state.selectedPrinter);
  const labelConfig = useAppState((state) => state.labelConfig);
  const selection = printerSelection({ selectedPrinter, labelConfig });
  const chosenText = chosenPrinterText(choices, selection);

  // Null means that nobody is searching, which differs from a text that was typed and deleted
  // again: only the latter moves the highlight to the first option.
  const [search, setSearch] = useState<string | null>(null);
  const dropdown = useRef<HTMLDivElement>(null);
  // Opening highlights the chosen printer. Closing drops the search, so that the next opening
  // starts with the full list.
  const combobox = useCombobox({
    onDropdownOpen: () => combobox.updateSelectedOptionIndex('active'),
    onDropdownClose: () => {
      combobox.resetSelectedOption();
      setSearch(null);
    },
  });
  const searchField = useSearchField(combobox, chosenText, search);
  const found = choices.filter(({ text }) => text.toLowerCase().includes((search ?? '').toLowerCase()));
  const hasFound = found.length > 0;
  // The found options are drawn by then. A printer may be found only after its name was typed.
  // biome-ignore lint/correctness/useExhaustiveDependencies: every search begins at its first result
  useEffect(() => {
    // Skipped without a search, since it would take the highlight from the chosen printer when the
    // list opens.
    if (search !== null) combobox.selectFirstOption();
  }, [search, hasFound]);
  const choose = (value: string) => {
    combobox.closeDropdown();
    // The value is a position in all choices, not in the found ones: if a search leaves only the
    // third choice, its value still is "2".
    void dispatch(choosePrinter(choices[Number(value)]!));
  };

  const option = (choice: PrinterChoice) => {
    const Icon = icons[choice.kind];
    const isActive = isChosen(choice, selection);
    return (
      <OrvPopper
        key={`${choice.kind} ${choice.id}`}
        hoverable
        container={dropdown.current}
        content={<PrinterChoiceHelp choice={choice} />}
      >
        <Combobox.Option value={String(choices.indexOf(choice))} active={isActive} className={styles.option}>
          <Icon />
          <span className={styles.name}>{choice.text}</span>
          {isActive && <Check />}
        </Combobox.Option>
      </OrvPopper>
    );
  };

  // kindOfSelection answers 'usb' for whatever isn't the preview printer, so having no printer at
  // all must be caught before it.
  const Icon = icons[selectedPrinter ? kindOfSelection(selection) : 'preview'];
  return (
    <Combobox store={combobox} onOptionSubmit={choose}>
      <Combobox.DropdownTarget>
        <JoinedControls>
          <PrinterInfo />
          <Combobox.EventsTarget withExpandedAttribute>
            <TextInput
              {...searchField}
              aria-label="Printer"
              leftSection={<Icon />}
              rightSection={<ChevronDown />}
              rightSectionPointerEvents="none"
              onChange={({ currentTarget }) => {
                setSearch(currentTarget.value);
                // Typing in a closed field opens the list, as the results couldn't be seen
                // otherwise.
                combobox.openDropdown();
              }}
            />
          </Combobox.EventsTarget>
        </JoinedControls>
      </Combobox.DropdownTarget>
      <Combobox.Dropdown ref={dropdown}>
        <Combobox.Options className={styles.options}>
          {printerGroups.map(({ kind, title }) => {
            const options = found.filter((choice) => choice.kind === kind).map(option);
            // A group in which the search finds nothing loses its title as well.
            if (options.length === 0) return null;
            return title ? (
              <Combobox.Group key={kind} label={title}>
                {options}
              </Combobox.Group>
            ) : (
              options
            );
          })}
          {found.length === 0 && <Combobox.Empty>No printer with this name</Combobox.Empty>}
        </Combobox.Options>
        <UsbRefused />
      </Combobox.Dropdown>
    </Combobox>
  );
};
