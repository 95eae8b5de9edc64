import type { TabsTabProps } from '@mantine/core';
import type { ComponentType } from 'react';
import { DesignTab } from '../../../editor/designTab/DesignTab';
import { UI_TAB_DATA, UI_TAB_DESIGN, UI_TAB_LABEL, UI_TAB_PRINT } from '../../../model/constants';
import { LabelTab } from '../../../panels/label/LabelTab';
import { PrintPage } from '../../../printpanel/PrintPage';
import { DataTab } from './DataTab';
import { DataTabTitle } from './DataTabTitle';

interface SidebarTab {
  /** The tab's number in the window's state and in design files. */
  readonly index: number;
  readonly title: string;
  readonly Content: ComponentType;
  /** Stands in the place of a plain title. */
  readonly Title?: ComponentType<TabsTabProps>;
}

/** In the order in which they stand. */
export const sidebarTabs: readonly SidebarTab[] = [
  { index: UI_TAB_LABEL, title: 'Label', Content: LabelTab },
  { index: UI_TAB_DESIGN, title: 'Design', Content: DesignTab },
  { index: UI_TAB_DATA, title: 'Data', Content: DataTab, Title: DataTabTitle },
  { index: UI_TAB_PRINT, title: 'Print', Content: PrintPage },
];
