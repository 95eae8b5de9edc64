import type { Canvas, IText } from 'fabric';
import { prepareObjectEdit, storeObjectEdit, storeTypedText } from '../../actions/objects/textEditing';
import type { CanvasRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { autoFit } from '../../render/text/fit';
import { safeText } from '../../render/text/modifiers';

/** Typing is stored once it has paused for so long. */
const QUIET_MS = 100;

export interface Typing {
  /** The record with the end of typing, for whoever stores the new selection that ended it. */
  takeEnded(): CanvasRecord | undefined;
}

/** Takes over what is typed on the canvas. */
export const followTyping = (canvas: Canvas, { dispatch }: Store): Typing => {
  let isOwnChange = false;
  let ended: CanvasRecord | undefined;
  let typed: { readonly id: string; readonly text: string } | null = null;
  let timer: ReturnType<typeof setTimeout>;

  const store = () => {
    clearTimeout(timer);
    if (typed) void dispatch(storeTypedText(typed.id, typed.text));
    typed = null;
  };

  const takeEnded = () => {
    const record = ended;
    ended = undefined;
    return record;
  };

  const edit = (target: IText, editing: boolean) => {
    if (isOwnChange) return;
    store();
    isOwnChange = true;
    const record = dispatch(prepareObjectEdit(target.uuid, editing));
    isOwnChange = false;
    if (!record) return;
    if (editing) {
      void dispatch(storeObjectEdit(record));
      // The click that began it would set the cursor.
      setTimeout(() => target.isEditing && target.cmdAll());
      return;
    }
    ended = record;
    // The click that ended it may go on to select something, which is one change with this.
    queueMicrotask(() => {
      const left = takeEnded();
      if (left) void dispatch(storeObjectEdit(left));
    });
  };

  canvas.on('text:editing:entered', ({ target }) => edit(target, true));
  canvas.on('text:editing:exited', ({ target }) => edit(target, false));
  canvas.on('text:changed', ({ target }) => {
    cleanTyped(target);
    autoFit(target);
    typed = { id: target.uuid, text: target.hiddenTextarea!.value };
    clearTimeout(timer);
    timer = setTimeout(store, QUIET_MS);
  });
  return { takeEnded };
};

/** Takes out at once what no font could print. */
const cleanTyped = (target: IText): void => {
  const field = target.hiddenTextarea!;
  const text = safeText(field.value);
  if (text === field.value) return;
  const cursor = safeText(field.value.slice(0, field.selectionEnd)).length;
  field.value = text;
  field.setSelectionRange(cursor, cursor);
  target.updateFromTextArea();
};
