import {
  type CollisionDetection,
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  PointerSensor,
  pointerWithin,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { SortableContext, sortableKeyboardCoordinates, verticalListSortingStrategy } from '@dnd-kit/sortable';
import { reorderPinnedDocumentSync } from '../../actions/window/ui';
import { useAppStore } from '../../widgets/appStore';
import type { HomeDocumentEntry } from '../homeState';
import styles from './designs.module.css';
import { dragTexts } from './dragTexts';
import { PinnedDesign } from './PinnedDesign';

/** The designs that the user keeps at hand, in an order made by dragging, or by Space and the arrow keys. */
export const PinnedDesigns = ({ designs }: { designs: readonly HomeDocumentEntry[] }) => {
  const { dispatch } = useAppStore();
  const sensors = useSensors(
    // A press that hardly moves stays a click.
    useSensor(PointerSensor, { activationConstraint: { distance: 6 } }),
    useSensor(KeyboardSensor, {
      coordinateGetter: sortableKeyboardCoordinates,
      keyboardCodes: { start: ['Space'], end: ['Space', 'Enter', 'Tab'], cancel: ['Escape'] },
    }),
  );
  const paths = designs.map(({ fullPath }) => fullPath);
  const drop = ({ active, over }: DragEndEvent) => {
    if (over)
      dispatch(reorderPinnedDocumentSync(paths.indexOf(String(active.id)), paths.indexOf(String(over.id))));
  };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={entryUnderPointer}
      modifiers={[({ transform }) => ({ ...transform, x: 0 })]}
      accessibility={dragTexts(designs)}
      onDragEnd={drop}
    >
      <SortableContext items={paths} strategy={verticalListSortingStrategy}>
        <ul className={styles.list}>
          {designs.map((design) => (
            <PinnedDesign key={design.fullPath} design={design} />
          ))}
        </ul>
      </SortableContext>
    </DndContext>
  );
};

/** Beside the list there is no entry: a design that is dropped there stays where it was. */
const entryUnderPointer: CollisionDetection = (drag) =>
  drag.pointerCoordinates ? pointerWithin(drag) : closestCenter(drag);
