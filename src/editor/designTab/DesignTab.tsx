/*
 * Lays out the Design tab from the store's state: the tools with undo and redo, then the
 * selection's actions, then the heading and list of objects. The lock governs most of it: it
 * disables the tools, undo and redo, and takes the list away. The heading stays while locked,
 * because its popper holds the button that unlocks.
 */
import { Redo2, Undo2 } from 'lucide-react';
import { redo, undo } from '../../actions/undo';
import { CanvasObjectList } from '../../panels/objectList/CanvasObjectList';
import { SelectedObjectActions } from '../../panels/objectList/SelectedObjectActions';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { AddTools } from './AddTools';
import styles from './DesignTab.module.css';
import { ObjectsHeader } from './ObjectsHeader';
import { ToolButton } from './ToolButton';

/** The Design tab: what can be put on the label, and what stands there. */
export const DesignTab = () => {
  const isLocked = useAppState(({ canvasRecord }) => canvasRecord.present.lockMovement);
  // An empty past or future disables its button even when nothing is locked.
  const canUndo = useAppState(({ canvasRecord }) => canvasRecord.past.length > 0);
  const canRedo = useAppState(({ canvasRecord }) => canvasRecord.future.length > 0);
  // Without objects the hint takes the place of the heading; the list itself depends on the lock
  // alone.
  const hasObjects = useAppState(({ canvasRecord }) => canvasRecord.present.objects.length > 0);
  const isFrozen = useAppState(({ ui }) => ui.frozen);
  const { dispatch } = useAppStore();
  return (
    <div className={styles.tab}>
      <div className={styles.tools} role="toolbar" aria-label="Design">
        <AddTools disabled={isLocked} />
        <ToolButton
          icon={Undo2}
          title="Undo"
          disabled={isLocked || !canUndo}
          onClick={() => dispatch(undo())}
        />
        <ToolButton
          icon={Redo2}
          title="Redo"
          disabled={isLocked || !canRedo}
          onClick={() => dispatch(redo())}
        />
      </div>
      {!hasObjects && <p className={styles.empty}>Design a Label</p>}
      <SelectedObjectActions isSelection />
      {hasObjects && !isFrozen && <ObjectsHeader />}
      {!isLocked && <CanvasObjectList />}
    </div>
  );
};
