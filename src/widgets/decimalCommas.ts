/**
 * On the keyboards of most of Europe the number pad has a comma. The fields of numbers would leave it out, and a label of
 * 63,5 mm would become one of 635.
 */
export const takeDecimalCommas = (): void =>
  document.addEventListener('beforeinput', (event) => {
    const { target, data } = event;
    const isNumber = target instanceof HTMLInputElement && target.inputMode === 'decimal';
    if (!isNumber || !data?.includes(',') || data.includes('.')) return;
    event.preventDefault();
    // The only way that undo and the field hear of.
    document.execCommand('insertText', false, data.replace(',', '.'));
  });
