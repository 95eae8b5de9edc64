import {
  type CollisionDetection,
  closestCenter,
  DndContext,
  type DndContextProps,
  KeyboardSensor,
  PointerSensor,
  pointerWithin,
  type UniqueIdentifier,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { type ReactNode, useRef } from 'react';
import { isEqual } from '../lib/values';

interface SortableListProps {
  readonly ids: readonly string[];
  /** What is moved, and its name, for those who hear the list. */
  readonly kind: string;
  readonly nameOf: (id: string) => string | undefined;
  readonly onMove: (id: string, from: number, to: number) => void;
  readonly children: ReactNode;
}

// New options would draw all entries of a list again, whatever changes there.
/** A press that hardly moves stays a click. */
const byPointer = { activationConstraint: { distance: 6 } };
const byKeys = {
  coordinateGetter: sortableKeyboardCoordinates,
  keyboardCodes: { start: ['Space'], end: ['Space', 'Enter', 'Tab'], cancel: ['Escape'] },
};

/** Lets the entries of a list be ordered by dragging, or by Space and the arrow keys. */
export const SortableList = ({ ids, kind, nameOf, onMove, children }: SortableListProps) => {
  const sensors = useSensors(useSensor(PointerSensor, byPointer), useSensor(KeyboardSensor, byKeys));
  // The same list again leaves its entries as they are drawn.
  const items = useRef<UniqueIdentifier[]>([]);
  if (!isEqual(items.current, ids)) items.current = [...ids];
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={entryUnderPointer}
      modifiers={[({ transform }) => ({ ...transform, x: 0 })]}
      accessibility={spokenTexts(ids, kind, nameOf)}
      onDragEnd={({ active, over }) => {
        if (over && over.id !== active.id)
          onMove(String(active.id), ids.indexOf(String(active.id)), ids.indexOf(String(over.id)));
      }}
    >
      <SortableContext items={items.current} strategy={verticalListSortingStrategy}>
        {children}
      </SortableContext>
    </DndContext>
  );
};

/** Ties an element to its place in the list around it. */
export const useSortableEntry = (id: string) => {
  const drag = useSortable({ id });
  return {
    isSorting: drag.isSorting,
    entry: {
      ref: drag.setNodeRef,
      style: { transform: CSS.Translate.toString(drag.transform), transition: drag.transition },
      'data-dragging': drag.isDragging || undefined,
    },
    /** What it is dragged by. */
    handle: drag.listeners,
    /** The same for the keyboard: a button that stands in the handle. */
    keyHandle: {
      ref: drag.setActivatorNodeRef,
      'aria-describedby': drag.attributes['aria-describedby'],
    },
  };
};

/** Beside the list there is no entry: what is dropped there stays where it was. */
const entryUnderPointer: CollisionDetection = (drag) =>
  drag.pointerCoordinates ? pointerWithin(drag) : closestCenter(drag);

/** What a screen reader says meanwhile. */
const spokenTexts = (
  ids: readonly string[],
  kind: string,
  nameOf: SortableListProps['nameOf'],
): DndContextProps['accessibility'] => {
  const name = (id: UniqueIdentifier) => nameOf(String(id));
  const place = (id: UniqueIdentifier) => `${ids.indexOf(String(id)) + 1} of ${ids.length}`;
  return {
    screenReaderInstructions: {
      draggable: `Press Space to move this ${kind}, the arrow keys to choose its place, and Space to put it there.`,
    },
    announcements: {
      onDragStart: ({ active }) => `Moving ${name(active.id)}, place ${place(active.id)}`,
      onDragOver: ({ over }) => (over ? `Place ${place(over.id)}` : 'Outside the list'),
      onDragEnd: ({ active, over }) =>
        over ? `${name(active.id)} is now at place ${place(over.id)}` : 'Not moved',
      onDragCancel: () => 'Not moved',
    },
  };
};
