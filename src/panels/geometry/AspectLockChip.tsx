/*
 * Draws a lock button with an explanation beside it. It holds no state: the caller passes the
 * present lock and has to change it in `onToggle`, after which icon, text and `aria-pressed`
 * change together.
 */
import { UnstyledButton } from '@mantine/core';
import { Lock, LockOpen } from 'lucide-react';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './geometry.module.css';

interface AspectLockChipProps {
  readonly isLocked: boolean;
  readonly onToggle: () => void;
}

/** Whether width and height of a picture change together. */
export const AspectLockChip = ({ isLocked, onToggle }: AspectLockChipProps) => {
  // The capital letter matters: JSX would take a lower-case name for an HTML element and not for
  // this variable.
  const Icon = isLocked ? Lock : LockOpen;
  return (
    <OrvPopper
      content={
        isLocked
          ? 'Aspect ratio locked — W and H scale together. Click to unlock for independent sizing.'
          : 'Aspect ratio unlocked — W and H scale independently. Click to lock.'
      }
    >
      <UnstyledButton
        className={styles.lock}
        aria-label="Keep proportions"
        aria-pressed={isLocked}
        onClick={onToggle}
      >
        <Icon />
      </UnstyledButton>
    </OrvPopper>
  );
};
