/*
 * Reads which sheets the imported workbook has and offers them in a dropdown. `useSheets` takes
 * names and current index from the data source's config, and `SheetMenu` keeps no choice of its
 * own: it marks the index it is given and reports a chosen one through `onChoose`.
 */
import { Menu, UnstyledButton } from '@mantine/core';
import { ChevronDown } from 'lucide-react';
import { normalizeSheetNames } from '../../import/sheetNames';
import { useAppState } from '../../widgets/appStore';
import { OrvDropHeader } from '../../widgets/OrvDropHeader';
import { Choice } from '../../widgets/PanelMenu';
import styles from './SheetMenu.module.css';

/** The sheets of the design's workbook; none unless there are several. */
export const useSheets = () => {
  const config = useAppState(({ dataImport }) => dataImport.dataSource?.config);
  const names = normalizeSheetNames(config?.indexNames);
  // Counted from 0, like the places in `names`, with which the menu compares it. Without a stored
  // index the first sheet counts as current.
  const current = Number(config?.importIndex ?? 0);
  return { names: names.length > 1 ? names : [], current };
};

interface SheetMenuProps {
  readonly names: readonly string[];
  readonly current: number;
  /** What stands on its face. */
  readonly face: string;
  readonly header: string;
  readonly onChoose: (index: number) => void;
}

/** Chooses the sheet that the rows come from. */
export const SheetMenu = ({ names, current, face, header, onChoose }: SheetMenuProps) => (
  <Menu width={240} position="bottom-start">
    <Menu.Target>
      <UnstyledButton className={styles.face}>
        {face}
        <ChevronDown size={14} strokeWidth={2} />
      </UnstyledButton>
    </Menu.Target>
    <Menu.Dropdown className={styles.menu}>
      <OrvDropHeader>{header}</OrvDropHeader>
      {names.map((name, index) => (
        <Choice key={index} isChosen={index === current} onChoose={() => onChoose(index)}>
          {name}
        </Choice>
      ))}
    </Menu.Dropdown>
  </Menu>
);
