/*
 * Renders the heading above the rows: a sheet menu if the import has named sheets, else the plain
 * word "Rows". On request a search button stands before it, whose popper switches the two search
 * settings in the app state.
 */
import { ActionIcon, UnstyledButton } from '@mantine/core';
import { Search } from 'lucide-react';
import { setCaseSensitive, setMatchFromStart } from '../../actions/data/dataImport';
import { setImportIndex } from '../../actions/data/userImports';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './RowsHeading.module.css';
import { SheetMenu, useSheets } from './SheetMenu';
import { Mark } from './SourceItem';

/** Heads the list of rows: from which sheet they come, and how they are searched. */
export const RowsHeading = ({ hasSearchOptions = false }: { hasSearchOptions?: boolean }) => {
  const { dispatch } = useAppStore();
  const sheets = useSheets();
  // Undefined if the current index has no name; the menu's face then reads "Rows".
  const shown = sheets.names[sheets.current];
  // Names are shortened for display only. The choice comes back as an index, so two sheets that
  // look alike when cut are still told apart.
  return (
    <div className={styles.heading}>
      {hasSearchOptions && (
        <OrvPopper on="click" content={<SearchOptions />}>
          <ActionIcon size={22} aria-label="Search Options">
            <Search size={15} />
          </ActionIcon>
        </OrvPopper>
      )}
      {sheets.names.length > 0 ? (
        <SheetMenu
          {...sheets}
          names={sheets.names.map(shortened)}
          face={shown === undefined ? 'Rows' : shortened(shown)}
          header="Sheets"
          onChoose={(index) => dispatch(setImportIndex(index))}
        />
      ) : (
        <div className="section-heading">Rows</div>
      )}
    </div>
  );
};

/**
 * Counts the kept characters without the dots: a name of 16 becomes 15 plus three dots.
 */
const LONGEST_NAME = 15;

const shortened = (name: string): string =>
  name.length > LONGEST_NAME ? `${name.slice(0, LONGEST_NAME)}...` : name;

const SearchOptions = () => {
  const { dispatch } = useAppStore();
  const { matchFromStart, caseSensitive } = useAppState(({ dataImport }) => dataImport);
  // Each switch pairs a setting with the action that sets it, and a click dispatches the opposite
  // value. SelectedRow reads the same two settings for its search.
  const toggles = [
    { name: 'Match From Start', isOn: matchFromStart, set: setMatchFromStart },
    { name: 'Case Sensitive', isOn: caseSensitive, set: setCaseSensitive },
  ];
  return (
    <div className={styles.options}>
      <h3>Search Options</h3>
      {toggles.map(({ name, isOn, set }) => (
        <UnstyledButton
          key={name}
          role="switch"
          aria-checked={isOn}
          className={styles.option}
          onClick={() => dispatch(set(!isOn))}
        >
          {name}
          <Mark isOn={isOn} />
        </UnstyledButton>
      ))}
    </div>
  );
};
