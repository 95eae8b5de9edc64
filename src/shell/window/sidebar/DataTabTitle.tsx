import { Menu, Tabs, type TabsTabProps } from '@mantine/core';
import { Check, ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { selectDataTabIndex } from '../../../actions/window/ui';
import { DATA_VIEW_DATA, UI_TAB_DATA } from '../../../model/constants';
import { useAppState, useAppStore } from '../../../widgets/appStore';
import { OrvDropHeader } from '../../../widgets/OrvDropHeader';
import { dataViewOf, dataViews } from './dataViews';

/** The Data tab's title: while the tab is shown, it chooses how the data are seen. */
export const DataTabTitle = (tab: TabsTabProps) => {
  const { dispatch } = useAppStore();
  const [isOpen, setOpen] = useState(false);
  const shown = dataViewOf(useAppState(({ ui }) => ui.dataTabIndex));
  const isActive = useAppState(({ ui }) => ui.tabIndex === UI_TAB_DATA);
  const hasViews = useAppState(
    ({ ui, canvasRecord }) => !ui.frozen && canvasRecord.present.variablesCached.length > 0,
  );
  return (
    <Menu
      opened={isOpen}
      // The click that brings the tab forward opens nothing.
      onChange={(opens) => setOpen(opens && isActive && hasViews)}
      // The other views begin in a field of their own.
      returnFocus={shown.index === DATA_VIEW_DATA}
      width={280}
      position="bottom-end"
    >
      <Menu.Target>
        <Tabs.Tab {...tab} rightSection={hasViews && <ChevronDown size={14} />}>
          {shown.title}
        </Tabs.Tab>
      </Menu.Target>
      <Menu.Dropdown>
        <OrvDropHeader>Views</OrvDropHeader>
        {dataViews.map(({ index, title, description }) => (
          <Menu.Item
            key={index}
            title={description}
            rightSection={index === shown.index && <Check />}
            onClick={() => dispatch(selectDataTabIndex(index))}
          >
            {title}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
};
