import type { ReactNode } from 'react';
import { useJobProgress } from '../../printpanel/progress/useJobProgress';
import { LateModal } from '../../widgets/LateModal';
import styles from './TableDialog.module.css';

interface TableDialogProps {
  readonly opened: boolean;
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** A dialog that leaves as much room as it can to a table. Its `Modal.Title` names it. */
export const TableDialog = ({ opened, onClose, children }: TableDialogProps) => {
  const { isOpen: isPrinting } = useJobProgress();
  return (
    <LateModal
      opened={opened}
      onClose={onClose}
      // A print that is being followed lies over it.
      closeOnEscape={!isPrinting}
      size="93%"
      xOffset={0}
      withCloseButton={false}
      classNames={{ inner: styles.inner, content: styles.content, body: styles.body }}
    >
      {children}
    </LateModal>
  );
};
