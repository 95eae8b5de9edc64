/*
 * Connects a request of the main process with the code that draws it. The kind picks a drawing,
 * openDialog runs it and resolves with the user's answer, and that goes back under the number of
 * the request.
 */
import type { DialogKind, Dialogs } from '../../types';
import { callDesktop } from '../calls';
import { FileDialog } from './fileDialog';
import { type Frame, openDialog } from './frame';
import { drawMessage } from './messageBox';

type Draw<K extends DialogKind> = (
  frame: Frame<Dialogs[K]['result']>,
  options: Dialogs[K]['options'],
) => void;

const drawings: { [K in DialogKind]: Draw<K> } = {
  message: drawMessage,
  // The object needs no keeping: its handlers and the frame hold on to it.
  save: (frame, options) => void new FileDialog(frame, 'save', options),
  open: (frame, options) =>
    void new FileDialog(frame, options.properties?.includes('openDirectory') ? 'folder' : 'open', options),
};

/** Draws a dialog that the main process asks for and sends the user's answer back. */
export const showDialog = async <K extends DialogKind>({
  number,
  kind,
  options,
}: {
  number: number;
  kind: K;
  options: Dialogs[K]['options'];
}): Promise<void> => {
  // The cast is needed because TypeScript doesn't link the looked-up drawing to K by itself.
  const result = await openDialog(drawings[kind] as Draw<K>, options);
  await callDesktop('answer', { number }, JSON.stringify(result));
};
