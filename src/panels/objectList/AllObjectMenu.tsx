/*
 * Builds the row of actions that each object has, whatever its kind: popups for visibility,
 * alignment and layer order, and a button to delete. Ordering and deleting are dispatched with the
 * id of this object, while alignment is left to SelectedObjectActions, which works on the
 * selection in the store. The visibility popup receives the same props as this menu and so edits
 * the same form values.
 */
import { Button } from '@mantine/core';
import { ArrowUpDown, Eye, EyeOff, Move, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { requestMoveDown, requestMoveUp, requestRemove } from '../../actions/objects/canvasObjects';
import { useAppStore } from '../../widgets/appStore';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { OrvPopper, type OrvPopperProps } from '../../widgets/OrvPopper';
import type { ObjectFormProps } from '../objectPanel';
import { CanvasItemConditionalShow } from '../visibility/CanvasItemConditionalShow';
import styles from './objectList.module.css';
import { SelectedObjectActions } from './SelectedObjectActions';

/** What can be done with every object: show it or not, align, order and delete it. */
export const AllObjectMenu = (props: ObjectFormProps) => {
  const { object, config } = props;
  const { dispatch } = useAppStore();
  // The action is created while rendering and dispatched only on a click. Top and Bottom differ
  // from Up and Down by the extra true in their request.
  const order = (name: string, move: ReturnType<typeof requestMoveUp>) => (
    <Button variant="default" fullWidth onClick={() => dispatch(move)}>
      {name}
    </Button>
  );
  // For the colours of the eye, a condition in hideOnPrintKey outranks the plain flag: it gives
  // green and no background. Without a condition, a hidden object gets an amber background and a
  // visible one a blue icon. The icon itself follows hideOnPrint alone, so a hidden object with a
  // condition shows a green crossed-out eye.
  return (
    <ControlRow name="Object">
      <MenuPopup
        position="left center"
        trigger={
          <RowButton
            icon={object.hideOnPrint ? EyeOff : Eye}
            name="Visibility"
            color={config.hideOnPrintKey ? 'var(--green)' : object.hideOnPrint ? undefined : 'var(--blue)'}
            style={{ background: object.hideOnPrint && !config.hideOnPrintKey ? 'var(--amber)' : undefined }}
          />
        }
      >
        <CanvasItemConditionalShow {...props} hasStandardButtons />
      </MenuPopup>
      <MenuPopup trigger={<RowButton icon={Move} name="Align to Label" />}>
        <div className="section-heading">Align to Label</div>
        <SelectedObjectActions />
      </MenuPopup>
      <MenuPopup trigger={<RowButton icon={ArrowUpDown} name="Move Object" />}>
        <div className="section-heading">Move Object</div>
        <p className="help-text">Objects are layered and can be moved up or down.</p>
        {order('Top', requestMoveUp(object.id, true))}
        {order('Up', requestMoveUp(object.id))}
        {order('Down', requestMoveDown(object.id))}
        {order('Bottom', requestMoveDown(object.id, true))}
      </MenuPopup>
      <RowButton
        icon={X}
        name="Delete"
        title="Delete"
        color="var(--red)"
        onClick={() => dispatch(requestRemove(object.id))}
      />
    </ControlRow>
  );
};

interface MenuPopupProps extends Pick<OrvPopperProps, 'position'> {
  /**
   * Has the type of the popper's own children, since the trigger is handed on as exactly that.
   */
  readonly trigger: OrvPopperProps['children'];
  readonly children: ReactNode;
}

/** Above the row, where it leaves the other icons free. */
const MenuPopup = ({ trigger, position = 'top center', children }: MenuPopupProps) => (
  <OrvPopper
    on={['hover', 'click']}
    hoverable
    position={position}
    content={<div className={styles.popup}>{children}</div>}
  >
    {trigger}
  </OrvPopper>
);
