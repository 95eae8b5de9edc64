import type { Canvas, IText } from 'fabric';
import { showObjectEdit, storeObjectEdit, storeTypedText } from '../../actions/objects/textEditing';
import type { Store } from '../../model/store';
import { autoFit } from '../../render/text/fit';
import { safeText } from '../../render/text/modifiers';
import { TextBox } from '../../render/text/TextBox';
import { FORM_CHANGE, FORM_TAKE_BACK } from '../../widgets/form/formReducer';
import { storeWithForms } from '../../widgets/form/forms';

/** Typing is stored once it has paused for so long. */
const QUIET_MS = 100;

/** Names what is being typed among the changes that aren't stored yet: a window that holds any asks before it closes. */
const TYPING = 'typing on the label';

export interface Typing {
  /** The text that the user has just left, for whoever stores the new selection that ended typing. */
  takeLeft(): string | undefined;
}

/** Takes over what is typed on the canvas. */
export const followTyping = (canvas: Canvas, { dispatch }: Store): Typing => {
  let isOwnChange = false;
  let left: string | undefined;
  let typed: { readonly id: string; readonly text: string } | null = null;
  let timer: ReturnType<typeof setTimeout>;
  /** The text that the last click has opened. */
  let entered: IText | undefined;

  const store = () => {
    clearTimeout(timer);
    if (!typed) return;
    const { id, text } = typed;
    typed = null;
    void dispatch(storeTypedText(id, text));
    dispatch(FORM_TAKE_BACK(TYPING, 'text'));
  };

  storeWithForms(store);

  // Whatever the click that began it does to the cursor, the next letter replaces the text.
  const selectWhole = () => queueMicrotask(() => entered?.isEditing && entered.cmdAll());
  canvas.on('mouse:down:before', () => {
    if (entered?.isEditing) entered = undefined;
  });
  canvas.on('mouse:dblclick', selectWhole);

  const takeLeft = () => {
    const id = left;
    left = undefined;
    return id;
  };

  const edit = (target: IText, editing: boolean) => {
    if (isOwnChange) return;
    store();
    isOwnChange = true;
    const isShown = dispatch(showObjectEdit(target.uuid, editing));
    isOwnChange = false;
    if (!isShown) return;
    if (editing) {
      void dispatch(storeObjectEdit(target.uuid, true));
      entered = target;
      selectWhole();
      // Whoever goes on in the sidebar finds there what was typed.
      target.hiddenTextarea?.addEventListener('blur', store);
      target.hiddenTextarea?.setAttribute('data-history', '');
      return;
    }
    left = target.uuid;
    // The click that ended it may go on to select something, which is one change with this.
    queueMicrotask(() => {
      const id = takeLeft();
      if (id) void dispatch(storeObjectEdit(id, false));
    });
  };

  canvas.on('text:editing:entered', ({ target }) => edit(target, true));
  canvas.on('text:editing:exited', ({ target }) => edit(target, false));
  canvas.on('text:changed', ({ target }) => {
    if (target instanceof TextBox) target.cutsWords = true;
    cleanTyped(target);
    autoFit(target);
    if (!typed) dispatch(FORM_CHANGE(TYPING, 'text', true));
    typed = { id: target.uuid, text: target.hiddenTextarea!.value };
    clearTimeout(timer);
    timer = setTimeout(store, QUIET_MS);
  });
  return { takeLeft };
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
