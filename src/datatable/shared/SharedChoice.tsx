/*
 * Wraps an element in a popper that lists the shared files and loads the chosen one into the
 * design. It is disabled unless the current source is a shared one.
 */
import { Stack } from '@mantine/core';
import type { HTMLAttributes, ReactElement } from 'react';
import { loadSharedData } from '../../actions/data/userImports';
import { RESOURCE_FILENAME_SHARED } from '../../import/dataSource';
import { UI_TAB_DATA } from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { SharedImportList } from './SharedImportList';

/** Offers the other shared files beside the one that the design uses; by itself when that is gone. */
export const SharedChoice = ({ children }: { children: ReactElement<HTMLAttributes<HTMLElement>> }) => {
  const { dispatch } = useAppStore();
  const source = useAppState(({ dataImport }) => dataImport.dataSource);
  // Keeps the list from being forced open while another tab is selected.
  const isDataTab = useAppState(({ ui }) => ui.tabIndex === UI_TAB_DATA);
  const isShared = source?.resource === RESOURCE_FILENAME_SHARED;
  // A shared source without a name in its config counts as gone.
  const isGone = isShared && !source.sharedConfig.name;
  // When nothing forces the list open, the open prop is undefined rather than false, so no fixed
  // state is imposed on the popper.
  return (
    <OrvPopper
      followsFocus={false}
      hoverable
      style={{ maxWidth: 'none' }}
      disabled={!isShared}
      open={(isGone && isDataTab) || undefined}
      content={
        <Stack gap={12} w={418}>
          <SharedImportList hideTitle selectedId={source?.id} use={(id) => dispatch(loadSharedData(id))} />
        </Stack>
      }
    >
      {children}
    </OrvPopper>
  );
};
