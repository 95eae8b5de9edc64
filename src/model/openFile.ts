import type { Values } from '../lib/values';
import type { AppSavedRecord } from './records';

// What a window knows of its design's file. It stands beside the store: drawing a picture asks for it, too.

export interface OpenFile {
  /** Where the file lies; null while the design is untitled. Relative paths in a design begin at its folder. */
  readonly path: string | null;
  /** Where it lay, on whichever computer, when it was saved: a copy counts on with its original. */
  readonly savedAs: string | null;
  /** Where its pictures are looked for that don't lie beside it. */
  readonly pictureFolders: readonly string[];
  /** Of what was read from the file or written to it last. */
  readonly fingerprint: Fingerprint | null;
  /** What came from the file for the moment. All else of that kind was typed in this window, which may have saved it. */
  readonly opened: Moment | null;
  /** A newer version that the window doesn't show yet. Other programs' labels are of this. */
  readonly newer: NewerFile | null;
  /** When a newer version was written that can't be read. */
  readonly unreadable: number | null;
  /** What the file held in a form that nothing can show. Saving writes it in another. */
  readonly damage: readonly string[];
  /** What the user should read about it. */
  readonly notes: readonly Note[];
  /** Whether its load has ended, well or badly; null: nothing has been opened yet. */
  readonly isSettled: boolean | null;
}

export interface Fingerprint {
  readonly hash: number;
  /** When the file was written; whoever keeps copies in step may write the same again. */
  readonly time: number | undefined;
}

/** What a label and a print have of their own, and the design has not. */
export interface Moment {
  /** What was typed or printed, by the variable's name. */
  readonly values: Values;
  readonly printerConfig: Values;
}

export interface NewerFile {
  readonly design: AppSavedRecord;
  readonly fingerprint: Fingerprint;
}

export interface Note {
  readonly text: string;
  /** It is about the window, and stays when another content of the file takes the place of the first. */
  readonly isOfWindow: boolean;
  /** The next note about the same takes its place. */
  readonly about?: string;
  /** It tells that labels have come out, and warns of nothing. */
  readonly isSuccess?: boolean;
  /** The user has closed it. */
  readonly isRead?: boolean;
  /** What the user can do about it with a click, by the button's text. */
  readonly actions?: ReadonlyMap<string, () => void>;
}

const untitled: OpenFile = {
  path: null,
  savedAs: null,
  pictureFolders: [],
  fingerprint: null,
  opened: null,
  newer: null,
  unreadable: null,
  damage: [],
  notes: [],
  isSettled: null,
};

let openFile = untitled;
const listeners = new Set<() => void>();

export const getOpenFile = (): OpenFile => openFile;

export const changeOpenFile = (changes: Partial<OpenFile>): void => {
  openFile = { ...openFile, ...changes };
  for (const listener of listeners) listener();
};

/** For each load: nothing that was known of an earlier content holds any longer. */
export const renewOpenFile = (known: Partial<OpenFile>): void =>
  changeOpenFile({ ...untitled, notes: openFile.notes.filter(({ isOfWindow }) => isOfWindow), ...known });

/** Calls back when something becomes known. Returns how to stop that. */
export const followOpenFile = (listener: () => void): (() => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};
