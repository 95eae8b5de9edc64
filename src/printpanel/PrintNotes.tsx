import { TriangleAlert } from 'lucide-react';
import { useAppState } from '../widgets/appStore';
import styles from './PrintNotes.module.css';
import { printNotes } from './printNotes';

/** Below the Print button, which stays where it is when a line comes or goes. */
export const PrintNotes = () => {
  const notes = useAppState((state) => printNotes(state).join('\n'));
  return (
    notes && (
      <div className={styles.notes} role="status">
        <TriangleAlert size={16} strokeWidth={1.75} />
        <div>
          {notes.split('\n').map((note) => (
            <p key={note}>{note}</p>
          ))}
        </div>
      </div>
    )
  );
};
