import { IText } from 'fabric';
import type { TextBox } from './TextBox';

// A text that is typed in hears its letters from a hidden field. Input methods, as for Japanese and Chinese, write only
// into a field that has the focus before the first key: so a text may have its field before it is typed in.

const typed = IText.prototype;
const { initHiddenTextarea } = typed;

typed.initHiddenTextarea = function () {
  if (!this.hiddenTextarea?.isConnected) initHiddenTextarea.call(this);
  this.hiddenTextarea!.removeAttribute('data-keys');
};

/** Gives a selected text the field that its first letter will be written into. Until then, the keys are the label's. */
export const awaitInput = (text: TextBox): void => {
  const isNew = !text.hiddenTextarea?.isConnected;
  text.initHiddenTextarea();
  const field = text.hiddenTextarea!;
  field.dataset.keys = 'label';
  field.value = text.text;
  field.focus({ preventScroll: true });
  field.select();
  if (!isNew) return;
  text.once('deselected', () => {
    field.remove();
    if (text.hiddenTextarea === field) text.hiddenTextarea = null;
  });
};
