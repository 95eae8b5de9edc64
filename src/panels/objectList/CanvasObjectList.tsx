/*
 * Shows the design's objects as a sortable list and scrolls to the selected one when the selection
 * changes. The rows run in reverse of the stored order, which both the display and the direction
 * of a move have to take into account.
 */
import { useEffect, useRef } from 'react';
import { requestMove } from '../../actions/objects/canvasObjects';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { SortableList } from '../../widgets/SortableList';
import { CanvasItem } from './CanvasItem';
import { titleOf } from './ItemTitle';
import styles from './objectList.module.css';

/**
 * The limit itself is still allowed: five selected objects are not crowded, six are.
 */
const MANY = 5;

/** The objects on the label, the topmost first. Those that are selected show what can be set for them. */
export const CanvasObjectList = () => {
  const { dispatch } = useAppStore();
  const objects = useAppState(({ canvasRecord }) => canvasRecord.present.objects);
  const list = useRef<HTMLUListElement>(null);
  // The first in stored order, so the lowest row of a selection. Selecting a further object above
  // it leaves this id as it is and causes no scrolling.
  const selectedId = objects.find(({ selected }) => selected)?.id;
  useEffect(() => {
    if (!selectedId) return;
    // The cleanup cancels a frame that is still waiting, so quick changes of the selection scroll
    // only to the last one.
    const frame = requestAnimationFrame(() => {
      const entry = list.current?.querySelector(`[data-id="${CSS.escape(selectedId)}"]`);
      const behavior = matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth';
      entry?.scrollIntoView({ behavior, block: entry.nextSibling ? 'nearest' : 'end' });
    });
    return () => cancelAnimationFrame(frame);
  }, [selectedId]);

  if (objects.length === 0) return null;
  // toReversed makes a copy and leaves the stored array alone. Since the rows are reversed, a move
  // is sent as from - to: dragging from row 3 to row 1 gives 2, a positive step towards the end of
  // the stored order.
  const shown = objects.toReversed();
  const isCrowded = objects.filter(({ selected }) => selected).length > MANY;
  const find = (id: string) => objects.find((object) => object.id === id)!;
  return (
    <SortableList
      ids={shown.map(({ id }) => id)}
      kind="object"
      nameOf={(id) => titleOf(find(id))}
      onMove={(id, from, to) => dispatch(requestMove(id, from - to, false))}
    >
      <ul ref={list} className={styles.list} aria-label="Objects">
        {shown.map((object) => (
          <CanvasItem key={object.id} object={object} isOneOfMany={isCrowded} />
        ))}
      </ul>
    </SortableList>
  );
};
