// What the window had to mend while it opened its design. The design's desk shows it until the user has read it.

let notes: readonly string[] = [];
const listeners = new Set<() => void>();

const change = (next: readonly string[]): void => {
  notes = next;
  for (const listener of listeners) listener();
};

/** What is still to be read isn't said again. */
export const noteOpening = (note: string): void => change([...new Set([...notes, note])]);
/** For what has mended itself before it was read. */
export const withdrawNote = (note: string): void => change(notes.filter((other) => other !== note));
export const clearOpeningNotes = (): void => change([]);
export const getOpeningNotes = (): readonly string[] => notes;

export const onOpeningNotes = (listener: () => void): (() => void) => {
  listeners.add(listener);
  return () => listeners.delete(listener);
};
