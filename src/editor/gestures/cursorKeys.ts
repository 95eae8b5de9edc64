/*
 * Takes over the arrows, Home and End while a text on the label is edited. The hidden text area
 * holds the selection that counts: a key first changes it there, and showCursor then carries it
 * over to the text and draws it. The browser itself finds the way left and right, while line ends
 * and the lines above and below come from the layout of the text.
 */
import type { Canvas, IText } from 'fabric';
import { isMac } from '../../desktop/window/accelerator';
import { cursorX, indexOfPlace, letterAt, placeOfCursor } from '../../render/text/cursor';

/** Has the keys that move the cursor of a text on the label do what they do in any text field. */
export const followCursorKeys = (canvas: Canvas): void => {
  canvas.on('text:editing:entered', ({ target }) => {
    const field = target.hiddenTextarea!;
    // Each paragraph is read in its own direction, and so are the arrows.
    field.dir = 'auto';
    field.addEventListener(
      'keydown',
      (event) => {
        // While an input method composes, the keys belong to it. Keys that moveCursor doesn't know
        // go on to Fabric.
        if (event.isComposing || !moveCursor(target, field, event)) return;
        event.preventDefault();
        // Without this, Fabric's own handler would move the cursor a second time.
        event.stopImmediatePropagation();
        showCursor(target, field);
      },
      { capture: true },
    );
  });
};

const moveCursor = (text: IText, field: HTMLTextAreaElement, event: KeyboardEvent): boolean => {
  const { key, shiftKey, ctrlKey, metaKey, altKey } = event;
  if (key === 'ArrowLeft' || key === 'ArrowRight') {
    const byWord = isMac ? altKey : ctrlKey;
    // The lines that are seen are the text's own.
    if (isMac && metaKey) return moveTo(text, field, endOfLine(text, field, key === 'ArrowRight'), shiftKey);
    getSelection()!.modify(
      shiftKey ? 'extend' : 'move',
      key === 'ArrowLeft' ? 'left' : 'right',
      byWord ? 'word' : 'character',
    );
    return true;
  }
  // With Ctrl or Cmd, the keys go to the ends of the whole text instead of the line.
  const isWhole = ctrlKey || metaKey;
  if (key === 'Home') return moveTo(text, field, isWhole ? 0 : endOfLine(text, field, false), shiftKey);
  if (key === 'End')
    return moveTo(text, field, isWhole ? text._text.length : endOfLine(text, field, true), shiftKey);
  if (key === 'ArrowUp' || key === 'ArrowDown')
    return moveTo(text, field, onNextLine(text, field, key === 'ArrowUp' ? -1 : 1, isWhole), shiftKey);
  return false;
};

/** The end of what is marked that moves with the keys. */
const movingEnd = (text: IText, field: HTMLTextAreaElement): number =>
  field.selectionDirection === 'backward' ? text.selectionStart : text.selectionEnd;

const endOfLine = (text: IText, field: HTMLTextAreaElement, isEnd: boolean): number => {
  const { line } = placeOfCursor(text, movingEnd(text, field));
  return indexOfPlace(text, { line, letter: isEnd ? text._textLines[line]!.length : 0 });
};

const onNextLine = (text: IText, field: HTMLTextAreaElement, way: 1 | -1, isWhole: boolean): number => {
  const place = placeOfCursor(text, movingEnd(text, field));
  const line = place.line + way;
  if (isWhole || !text._textLines[line]) return way < 0 ? 0 : text._text.length;
  return indexOfPlace(text, { line, letter: letterAt(text, line, cursorX(text, place)) });
};

const moveTo = (text: IText, field: HTMLTextAreaElement, index: number, isMarking: boolean): true => {
  // Shift keeps this end. With 5 to 9 marked backward, going to 3 marks 3 to 9, still backward;
  // without Shift the cursor stands at 3.
  const fixed = field.selectionDirection === 'backward' ? text.selectionEnd : text.selectionStart;
  const other = isMarking ? fixed : index;
  const { selectionStart, selectionEnd } = text.fromGraphemeToStringSelection(
    Math.min(index, other),
    Math.max(index, other),
    text._text,
  );
  field.setSelectionRange(selectionStart, selectionEnd, index < other ? 'backward' : 'forward');
  return true;
};

const showCursor = (text: IText, field: HTMLTextAreaElement): void => {
  const { selectionStart, selectionEnd, value } = field;
  // The field counts string units and the text counts graphemes, which differ for many emoji.
  Object.assign(text, text.fromStringToGraphemeSelection(selectionStart, selectionEnd, value));
  text._updateTextarea();
  text.initDelayedCursor();
  text._fireSelectionChanged();
  text.renderCursorOrSelection();
};
