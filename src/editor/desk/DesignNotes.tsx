/*
 * Gathers the fonts that the design lacks and the open file's unread notes into one status box, or
 * renders nothing when there are neither. Missing fonts are worked out anew on each render, so
 * their message goes once they are found. Notes live outside the app's store and leave by being
 * closed or acted upon.
 */
import { Button, CloseButton } from '@mantine/core';
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { useSyncExternalStore } from 'react';
import { closeNotes, withdrawNote } from '../../actions/document/notes';
import { followOpenFile, getOpenFile } from '../../model/openFile';
import { missingFonts, missingFontsNote } from '../../render/fonts/missingFonts';
import { useAppState } from '../../widgets/appStore';
import styles from './DesignNotes.module.css';

/** Says what the design asks for and doesn't find here: it would print otherwise than it was made. */
export const DesignNotes = () => {
  const canvasRecord = useAppState((state) => state.canvasRecord.present);
  const fonts = useAppState((state) => state.fonts);
  // The filter stands outside the snapshot function: it makes a new array each time, which React
  // would take for a change and render again without end.
  const notes = useSyncExternalStore(followOpenFile, () => getOpenFile().notes).filter(
    ({ isRead }) => !isRead,
  );
  const missing = missingFonts(canvasRecord, fonts);
  if (missing.length === 0 && notes.length === 0) return null;
  // One missing font or one note that isn't a success turns the whole box into a warning: two
  // successes and one other note show the triangle.
  const isSuccess = missing.length === 0 && notes.every((note) => note.isSuccess);
  return (
    <div className={styles.notes} data-success={isSuccess || undefined} role="status">
      {isSuccess ? <CircleCheck size={20} /> : <TriangleAlert size={20} />}
      <div>
        {missing.length > 0 && <div>{missingFontsNote(missing)}</div>}
        {notes.map(({ text, actions = [] }) => (
          <div key={text}>
            {text}
            {[...actions].map(([label, act]) => (
              <Button
                key={label}
                size="xs"
                variant="default"
                mt={4}
                mr={8}
                onClick={() => {
                  // The note goes first, so it is already withdrawn if the action throws.
                  withdrawNote(text);
                  act();
                }}
              >
                {label}
              </Button>
            ))}
          </div>
        ))}
      </div>
      {notes.length > 0 && <CloseButton size="sm" aria-label="Close" onClick={closeNotes} />}
    </div>
  );
};
