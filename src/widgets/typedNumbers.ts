import { westernDigits } from '../lib/digits';

/**
 * Gives fields of numbers what they read. The number pads of most of Europe have a comma: without it a label of 63,5 mm
 * would become one of 635. Persian and other keyboards write digits of their own: three copies would become one.
 */
export const takeTypedNumbers = (): void =>
  document.addEventListener('beforeinput', (event) => {
    const { target, data } = event;
    if (!(target instanceof HTMLInputElement) || !data) return;
    const isDecimal = target.inputMode === 'decimal';
    if (!isDecimal && target.inputMode !== 'numeric') return;
    const digits = westernDigits(data);
    const number = isDecimal && !digits.includes('.') ? digits.replace(/[,٫]/, '.') : digits;
    if (number === data) return;
    event.preventDefault();
    // The only way that undo and the field hear of.
    document.execCommand('insertText', false, number);
  });
