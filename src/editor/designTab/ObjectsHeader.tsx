/*
 * Shows a heading that doubles as the button for a small popper of options. The heading tells the
 * present state, LOCKED or OBJECTS, while the button inside tells what a click will do, Unlock or
 * Lock. Both read the same flag from the store, so they change together after the dispatch.
 */
import { Button, Checkbox, UnstyledButton } from '@mantine/core';
import { Lock, LockOpen, Settings } from 'lucide-react';
import { setLockMovement } from '../../actions/objects/lockMovement';
import { setShowDimensions } from '../../actions/window/ui';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './DesignTab.module.css';

/** Heads the list of objects, and locks it. */
export const ObjectsHeader = () => {
  const isLocked = useAppState(({ canvasRecord }) => canvasRecord.present.lockMovement);
  const showsDimensions = useAppState(({ ui }) => ui.showDimensions);
  const { dispatch } = useAppStore();
  // Icon and text name the coming state: while locked it shows the open lock and "Unlock", and a
  // click dispatches false. The option to show dimensions is offered only while unlocked.
  const toggle = (
    <Button
      variant="subtle"
      color="gray"
      leftSection={isLocked ? <LockOpen /> : <Lock color="var(--red)" />}
      onClick={() => dispatch(setLockMovement(!isLocked))}
    >
      {isLocked ? 'Unlock' : 'Lock'}
    </Button>
  );
  return (
    <div>
      <OrvPopper
        on="click"
        position="bottom left"
        content={
          <div className={styles.options}>
            {toggle}
            {!isLocked && (
              <Checkbox
                label="Show Dimensions"
                checked={showsDimensions}
                onChange={() => dispatch(setShowDimensions(!showsDimensions))}
              />
            )}
          </div>
        }
      >
        <UnstyledButton className={`section-heading ${styles.heading}`}>
          {isLocked && <Lock size={14} color="var(--red)" aria-hidden />}
          {isLocked ? 'LOCKED' : 'OBJECTS'}
          <Settings size={14} aria-hidden />
        </UnstyledButton>
      </OrvPopper>
    </div>
  );
};
