/*
 * Shows how many rows the design has and where they come from, with a menu of what can be done
 * with that source. The entries stand in the `actions` table, and `SourceItem` drops those for
 * files when the source isn't one. `ActionItem` draws an entry from the current import record and,
 * at a click, hands this record to `run` and dispatches the thunk that comes back. For text files
 * a submenu chooses the character set.
 */
import { Menu, UnstyledButton } from '@mantine/core';
import {
  Ban,
  ChevronDown,
  CircleCheck,
  Download,
  FileInput,
  FolderOpen,
  Languages,
  type LucideIcon,
  Pencil,
  RefreshCw,
  Trash2,
} from 'lucide-react';
import type { ReactElement } from 'react';
import { clearImportData, editImportData, setAutoImport } from '../../actions/data/dataImport';
import { exportData } from '../../actions/data/exportData';
import {
  importFileDialog,
  reloadImportedData,
  setCharacterSet,
  setDelimeter,
  setIgnoreHeader,
  showImportFile,
} from '../../actions/data/userImports';
import { characterSets } from '../../import/characterSets';
import { hasTitleLine } from '../../import/columnTitles';
import { RESOURCE_FILENAME, shortStringForDataSourceRecord } from '../../import/dataSource';
import { isBusy } from '../../model/busy';
import type { ImportRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice } from '../../widgets/PanelMenu';
import { ImportExplanation } from './ImportExplanation';
import styles from './SourceItem.module.css';

interface SourceAction {
  /**
   * Also the React key of the entry, so two entries must not share a name.
   */
  readonly name: string;
  /** A setting has a mark instead, which says whether it is on. */
  readonly icon?: LucideIcon;
  /**
   * Its presence makes the entry a checkbox for assistive technology and gives it a mark on the
   * right.
   */
  readonly isOn?: (record: ImportRecord) => boolean;
  /** Only for a file of this computer. */
  readonly isForFile?: true;
  /**
   * The entry is disabled for as long as `isBusy` holds.
   */
  readonly waitsForDrawing?: true;
  readonly help?: ReactElement;
  readonly run: (record: ImportRecord) => AppThunk<unknown>;
}

/**
 * The order here is the order in the menu.
 */
const actions: readonly SourceAction[] = [
  { name: 'Edit', icon: Pencil, run: () => editImportData(true) },
  { name: 'Reload Now', icon: RefreshCw, waitsForDrawing: true, run: () => reloadImportedData() },
  {
    name: 'Reload on Change',
    isForFile: true,
    isOn: ({ autoImport }) => autoImport,
    // The record is the one the mark was drawn from, so a click sets the opposite of what the user
    // sees.
    run: ({ autoImport }) => setAutoImport(!autoImport),
  },
  {
    name: 'Use Header Row',
    isForFile: true,
    isOn: hasTitleLine,
    // Passed without a negation, because the setter's flag has the opposite sense: a header row in
    // use gives `setIgnoreHeader(true)`, which turns it off.
    run: (record) => setIgnoreHeader(hasTitleLine(record)),
  },
  {
    name: 'Use Semicolon Delimeter',
    isForFile: true,
    isOn: ({ dataSource }) => dataSource?.config.delimeter === ';',
    // Just two states: whatever isn't a semicolon, a missing delimiter included, shows as off, and
    // a click then sets the semicolon. The next click sets a comma.
    run: ({ dataSource }) => setDelimeter(dataSource?.config.delimeter === ';' ? ',' : ';'),
  },
  { name: 'Show File', icon: FolderOpen, isForFile: true, run: showImportFile },
  { name: 'Export File...', icon: Download, run: exportData },
  {
    name: 'Import File...',
    icon: FileInput,
    isForFile: true,
    help: <ImportExplanation />,
    run: importFileDialog,
  },
  { name: 'Remove All Data', icon: Trash2, run: clearImportData },
];

/** Names the source of the design's rows; a click offers what can be done with it. */
export const SourceItem = () => {
  const record = useAppState(({ dataImport }) => dataImport);
  const { dataSource, data } = record;
  // False without a data source too, which leaves only the entries that aren't bound to a file.
  const isFile = dataSource?.resource === RESOURCE_FILENAME;
  return (
    <Menu width={275} position="bottom-start">
      <Menu.Target>
        <UnstyledButton className={styles.item}>
          <span className={`tag ${styles.count}`}>
            {data.length} {data.length === 1 ? 'Row' : 'Rows'}
          </span>
          <b className={`one-line ${styles.name}`}>{shortStringForDataSourceRecord(dataSource)}</b>
          <ChevronDown />
        </UnstyledButton>
      </Menu.Target>
      <Menu.Dropdown>
        {actions
          .filter(({ isForFile }) => isFile || !isForFile)
          .map((action) => (
            <ActionItem key={action.name} action={action} record={record} />
          ))}
        {isFile && isText(dataSource.config.path) && (
          <CharacterSets chosen={dataSource.config.characterSet} />
        )}
      </Menu.Dropdown>
    </Menu>
  );
};

/**
 * The ending decides, in either case of letters: `List.CSV` passes, `list.xlsx` and `list.csv.zip`
 * don't. The path comes as unknown, so anything but a string is refused first.
 */
const isText = (path: unknown): boolean => typeof path === 'string' && /\.(?:csv|vcf)$/i.test(path);

/** For names whose letters are wrong: an old list doesn't always tell how it was written. */
const CharacterSets = ({ chosen }: { chosen?: string }) => {
  // Choices are compared and stored by their key in `characterSets`; the title is only shown. The
  // first choice stores undefined and is marked whenever no key is set.
  const { dispatch } = useAppStore();
  return (
    <Menu.Sub>
      <Menu.Sub.Target>
        <Menu.Sub.Item leftSection={<Languages />}>Letters</Menu.Sub.Item>
      </Menu.Sub.Target>
      <Menu.Sub.Dropdown>
        <Choice isChosen={!chosen} onChoose={() => dispatch(setCharacterSet(undefined))}>
          As the text tells
        </Choice>
        {Object.entries(characterSets).map(([name, title]) => (
          <Choice key={name} isChosen={name === chosen} onChoose={() => dispatch(setCharacterSet(name))}>
            {title}
          </Choice>
        ))}
      </Menu.Sub.Dropdown>
    </Menu.Sub>
  );
};

const ActionItem = ({ action, record }: { action: SourceAction; record: ImportRecord }) => {
  const { name, icon: Icon, isOn, waitsForDrawing = false, help, run } = action;
  const { dispatch } = useAppStore();
  // For entries that don't wait this is false without a look at the busy state.
  const isDisabled = useAppState((state) => waitsForDrawing && isBusy(state));
  const item = (
    <Menu.Item
      {...(isOn && { role: 'menuitemcheckbox', 'aria-checked': isOn(record) })}
      leftSection={Icon && <Icon />}
      rightSection={isOn && <Mark isOn={isOn(record)} />}
      disabled={isDisabled}
      onClick={() => dispatch(run(record))}
    >
      {name}
    </Menu.Item>
  );
  return help ? <OrvPopper content={help}>{item}</OrvPopper> : item;
};

/** Whether a setting is on. */
export const Mark = ({ isOn }: { isOn: boolean }) =>
  isOn ? <CircleCheck className={styles.on} strokeWidth={2} /> : <Ban className={styles.off} />;
