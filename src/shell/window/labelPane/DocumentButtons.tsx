/*
 * Draws the Home and Save buttons beside the label. Home sends a request to the main process,
 * while Save dispatches to this window's store; neither click waits for its result.
 */
import { ActionIcon, Tooltip } from '@mantine/core';
import { House, Save } from 'lucide-react';
import { useStore } from 'react-redux';
import { save } from '../../../actions/save';
import type { Store } from '../../../model/store';
import { request } from '../../messages/window/messages';
import styles from './LabelPane.module.css';

export const DocumentButtons = () => {
  // The cast gives dispatch the type of the app's own Store, which useStore doesn't know by
  // itself.
  const { dispatch } = useStore() as unknown as Store;
  return (
    <div className={styles.group}>
      <Tooltip label="Home" position="top">
        <ActionIcon aria-label="Home" onClick={() => request('showHome')}>
          <House size={18} strokeWidth={1.75} />
        </ActionIcon>
      </Tooltip>
      <Tooltip label="Save Design File" position="top">
        <ActionIcon aria-label="Save Design File" onClick={() => dispatch(save())}>
          <Save size={18} strokeWidth={1.75} />
        </ActionIcon>
      </Tooltip>
    </div>
  );
};
