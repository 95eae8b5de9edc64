import { Modal, type ModalProps } from '@mantine/core';
import { useMounted } from '@mantine/hooks';

/** A dialog that is made when it is first wanted. Only one that was there before it opened gives the focus back. */
export const LateModal = ({ opened, ...modal }: ModalProps) => {
  const isThere = useMounted();
  return <Modal {...modal} opened={opened && isThere} />;
};
