import { westernDigits } from '../lib/digits';

/**
 * Gives fields of numbers what they read. The number pads of most of Europe have a comma: without it a label of 63,5 mm
 * would become one of 635. Persian, Japanese and other keyboards write digits of their own: three copies would become one.
 */
export const takeTypedNumbers = (): void => {
  document.addEventListener('beforeinput', (event) => {
    const field = numberField(event);
    if (!field || !event.data || event.isComposing) return;
    const number = plainNumber(field, event.data);
    if (number === event.data) return;
    event.preventDefault();
    insertText(number);
  });
  // What is being composed belongs to the input method: the field hears of it when it is there as a whole.
  for (const type of ['input', 'keydown'] as const)
    document.addEventListener(
      type,
      (event) => {
        if (numberField(event) && (event as InputEvent | KeyboardEvent).isComposing) event.stopPropagation();
      },
      true,
    );
  let drawing: PropertyDescriptor | undefined;
  document.addEventListener('compositionstart', (event) => {
    const field = numberField(event);
    // Nor does a field that is drawn anew meanwhile take it back.
    drawing = field ? Object.getOwnPropertyDescriptor(field, 'value') : undefined;
    if (field && drawing) Object.defineProperty(field, 'value', { ...drawing, set: () => {} });
  });
  document.addEventListener('compositionend', (event) => {
    const field = numberField(event);
    if (field && drawing) Object.defineProperty(field, 'value', drawing);
    const end = field?.selectionStart;
    if (!field || !event.data || typeof end !== 'number') return;
    field.setSelectionRange(end - event.data.length, end);
    insertText(plainNumber(field, event.data));
  });
};

const numberField = ({ target }: Event): HTMLInputElement | null =>
  target instanceof HTMLInputElement && ['decimal', 'numeric'].includes(target.inputMode) ? target : null;

const plainNumber = ({ inputMode }: HTMLInputElement, typed: string): string => {
  const digits = westernDigits(typed).replaceAll('．', '.').replaceAll('，', ',');
  return inputMode === 'decimal' && !digits.includes('.') ? digits.replace(/[,٫]/, '.') : digits;
};

/** The only way that undo and the field hear of. */
const insertText = (text: string): boolean => document.execCommand('insertText', false, text);
