/*
 * Builds the accessibility texts for dnd-kit from the list of designs, finding each dragged or
 * crossed entry by its path.
 */
import type { DndContextProps, UniqueIdentifier } from '@dnd-kit/core';
import type { HomeDocumentEntry } from '../homeState';

/** What a screen reader says while a pinned design is moved. */
export const dragTexts = (designs: readonly HomeDocumentEntry[]): DndContextProps['accessibility'] => {
  const name = (id: UniqueIdentifier) => designs.find(({ fullPath }) => fullPath === id)?.tqcName;
  // Counts from 1 for the listener: in a list of three, the design at index 1 is at place "2 of
  // 3".
  const place = (id: UniqueIdentifier) =>
    `${designs.findIndex(({ fullPath }) => fullPath === id) + 1} of ${designs.length}`;
  return {
    screenReaderInstructions: {
      draggable:
        'Press Space to move this design, the arrow keys to choose its place, and Space to put it there.',
    },
    announcements: {
      onDragStart: ({ active }) => `Moving ${name(active.id)}, place ${place(active.id)}`,
      onDragOver: ({ over }) => (over ? `Place ${place(over.id)}` : 'Outside the list'),
      // The place is that of the entry dropped on, in the order the list had when these texts were
      // built.
      onDragEnd: ({ active, over }) =>
        over ? `${name(active.id)} is now at place ${place(over.id)}` : 'Not moved',
      onDragCancel: () => 'Not moved',
    },
  };
};
