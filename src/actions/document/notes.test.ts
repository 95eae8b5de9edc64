/*
 * Checks when a closed note is to be read again, looking only at the notes that are still unread.
 */
import { expect, test } from 'vitest';
import { getOpenFile } from '../../model/openFile';
import { closeNotes, noteNewest, noteStanding } from './notes';

const shown = () => getOpenFile().notes.flatMap(({ text, isRead }) => (isRead ? [] : text));

test('what lasts is read once, until it changes or comes back; what happens again is read again', () => {
  const watch = (text: string) => {
    noteStanding('folder', text);
    return shown();
  };
  expect(watch('The folder is gone')).toEqual(['The folder is gone']);
  noteNewest('order', 'Printed: a.csv');
  closeNotes();
  expect(watch('The folder is gone')).toEqual([]);
  expect(watch('The folder is locked')).toEqual(['The folder is locked']);
  closeNotes();
  // An empty text removes the folder's note together with its read mark, so the same words count
  // as new.
  expect(watch('')).toEqual([]);
  expect(watch('The folder is locked')).toEqual(['The folder is locked']);
  // Unlike a standing note, this one replaces its read predecessor even with equal text.
  noteNewest('order', 'Printed: a.csv');
  expect(shown()).toEqual(['The folder is locked', 'Printed: a.csv']);
});
