/*
 * Groups the buttons for the document as a whole with the print log; Home sends a message through
 * `request`, whereas saving is dispatched to the store.
 */
import { House, Save } from 'lucide-react';
import { save } from '../../actions/document/save';
import { request } from '../../messages/window/messages';
import { useAppStore } from '../../widgets/appStore';
import { CornerButton } from './CornerButton';
import styles from './LabelPane.module.css';
import { PrintLog } from './PrintLog';

export const DocumentButtons = () => {
  const { dispatch } = useAppStore();
  return (
    <div className={styles.group}>
      <CornerButton label="Home" icon={House} tooltip="top" onClick={() => request('showHome')} />
      <CornerButton label="Save Design File" icon={Save} tooltip="top" onClick={() => dispatch(save())} />
      <PrintLog />
    </div>
  );
};
