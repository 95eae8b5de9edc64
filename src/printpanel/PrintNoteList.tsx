import { TriangleAlert } from 'lucide-react';
import { useSyncExternalStore } from 'react';
import { getUserCanvas } from '../render/canvases';
import { useAppState } from '../widgets/appStore';
import styles from './PrintNoteList.module.css';
import { printNotes } from './printNotes';

/** Below the Print button, which stays where it is when a line comes or goes. */
export const PrintNoteList = () => {
  const printed = useSyncExternalStore(followPrinted, printedNow);
  const notes = useAppState((state) => printNotes(state, printed).join('\n'));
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

/** While the Print tab is open, the canvas shows how the label prints. */
const printedNow = () => getUserCanvas().printed;

const followPrinted = (changed: () => void) => {
  const canvas = getUserCanvas();
  canvas.onPrinted = changed;
  return () => {
    canvas.onPrinted = () => {};
  };
};
