import type { NoticesToWindow } from '../../messages/toWindow';
import { changeOpenFile, getOpenFile, type Note } from '../../model/openFile';
import type { AppThunk } from '../../model/store';
import { withCompanion } from '../record/stepNotes';

// What the user should know of his design or window beside what the label shows. It stands there until he has closed it.

const add = (note: Note): void => {
  const { notes } = getOpenFile();
  // What is still to be read isn't said again.
  if (!notes.some(({ text }) => text === note.text)) changeOpenFile({ notes: [...notes, note] });
};

/** For what holds until the file has another content. */
export const noteOfDesign = (text: string): void => add({ text, isOfWindow: false });

/** For what a step of the user's brings: it goes and comes with that. */
export const withNotes = <Result>(
  texts: readonly string[],
  store: AppThunk<Promise<Result>>,
): AppThunk<Promise<Result>> => {
  const tell = () => texts.forEach(noteOfDesign);
  return async (dispatch) => {
    const stored = await dispatch(
      withCompanion({ undo: () => texts.forEach(withdrawNote), redo: tell }, store),
    );
    tell();
    return stored;
  };
};

/** For what that doesn't change. */
export const noteOfWindow = (text: string, actions?: Note['actions']): void =>
  add({ text, isOfWindow: true, actions });

/** For what happens again and again: it takes the place of the last note about the same. */
export const noteNewest = (about: string, text: string, isSuccess = false): void => {
  const others = getOpenFile().notes.filter((note) => note.about !== about);
  changeOpenFile({ notes: text ? [...others, { text, isOfWindow: true, about, isSuccess }] : others });
};

export const noteSuccess = (about: string, text: string): void => noteNewest(about, text, true);

/** For what holds for now; '' once it is over. Whoever has closed it reads it only when it has changed. */
export const noteStanding = (about: string, text: string): void => {
  const known = getOpenFile().notes.find((note) => note.about === about);
  if (text !== (known?.text ?? '')) noteNewest(about, text);
};

/** What went with a window that had to be opened anew. */
export const noteLostWork = ({ unsaved, printing, outcomes }: NoticesToWindow['workLost']): void => {
  const lost = [
    ...(unsaved ? ['Changes since the last save are lost.'] : []),
    ...(printing ? ['Labels that were not printed yet are lost.'] : []),
    ...outcomes.map((outcome) => `${outcome}.`),
  ];
  noteOfWindow(`This window had to be opened again. ${lost.join(' ')}`);
};

export const withdrawNote = (text: string): void =>
  changeOpenFile({ notes: getOpenFile().notes.filter((note) => note.text !== text) });

/** What lasts may have to be told again, and is kept for that. */
export const closeNotes = (): void =>
  changeOpenFile({
    notes: getOpenFile().notes.flatMap((note) => (note.about ? { ...note, isRead: true } : [])),
  });
