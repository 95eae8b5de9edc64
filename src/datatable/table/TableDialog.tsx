import { Modal } from '@mantine/core';
import { type ReactNode, useEffect, useState } from 'react';
import { useJobProgress } from '../../printpanel/progress/useJobProgress';
import styles from './TableDialog.module.css';

interface TableDialogProps {
  readonly opened: boolean;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** A dialog that leaves as much room as it can to a table. Its `Modal.Title` names it. */
export const TableDialog = ({ opened, onClose, children }: TableDialogProps) => {
  // Only a dialog that was there before it opened gives the focus back.
  const [isThere, setThere] = useState(false);
  useEffect(() => setThere(true), []);
  const { isOpen: isPrinting } = useJobProgress();
  return (
    <Modal
      opened={opened && isThere}
      onClose={onClose}
      // A print that is being followed lies over it.
      closeOnEscape={!isPrinting}
      size="93%"
      xOffset={0}
      withCloseButton={false}
      classNames={{ inner: styles.inner, content: styles.content, body: styles.body }}
    >
      {children}
    </Modal>
  );
};
