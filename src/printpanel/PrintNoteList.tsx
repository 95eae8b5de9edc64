import { TriangleAlert } from 'lucide-react';
import { useSyncExternalStore } from 'react';
import { getUserCanvas } from '../render/canvases';
import { useAppState } from '../widgets/appStore';
import styles from './PrintNoteList.module.css';
import { printNotes } from './printNotes';

/** Below the Print button, which stays where it is when a line comes or goes. */
export const PrintNoteList = () => {
  const blank = useSyncExternalStore(followDots, blankNow);
  const notes = useAppState((state) => printNotes(state, blank).join('\n'));
  return (
    notes && (
      <div className={styles.notes} role="status">
        <TriangleAlert />
        <div>
          {notes.split('\n').map((note) => (
            <p key={note}>{note}</p>
          ))}
        </div>
      </div>
    )
  );
};

/** While the Print tab is open, the canvas shows the dots that print. */
const blankNow = () => getUserCanvas().dots?.blank ?? null;

const followDots = (changed: () => void) => {
  const canvas = getUserCanvas();
  canvas.onDots = changed;
  return () => {
    canvas.onDots = () => {};
  };
};
