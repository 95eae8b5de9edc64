import { ActiveSelection, type FabricObject } from 'fabric';
import { isOfCopiedObject } from '../../actions/objects/clipboard';
import { deleteSelected } from '../../actions/objects/deleteSelected';
import { commitObjectModified } from '../../actions/objects/modified';
import { requestDeselect } from '../../actions/objects/selection';
import { inBurst } from '../../actions/undo';
import { setDrawing } from '../../actions/window/drawing';
import { inTurn } from '../../actions/window/inTurn';
import { UI_TAB_DESIGN } from '../../model/constants';
import type { AppThunk, Store } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { DEFAULT_TEXT } from '../../render/text/newText';
import { TextBox } from '../../render/text/TextBox';
import { awaitInput } from '../../render/text/typingField';
import { editLabel, isFocusInTextField } from './editCommands';

// What keys and the wheel do on the label. Clipboard, undo and the like have their keys from the window's menu.

const WHEEL_STEP = 15;

const zoomKeys: Readonly<Record<string, 'handleZoomToggle' | 'handleZoomIn' | 'handleZoomOut'>> = {
  '0': 'handleZoomToggle',
  '=': 'handleZoomIn',
  '+': 'handleZoomIn',
  '-': 'handleZoomOut',
};

const arrows: Readonly<Record<string, { left?: number; top?: number }>> = {
  ArrowLeft: { left: -1 },
  ArrowRight: { left: 1 },
  ArrowUp: { top: -1 },
  ArrowDown: { top: 1 },
};

const endWork = (): AppThunk<Promise<void>> => async (dispatch) => {
  await dispatch(requestDeselect());
  await dispatch(setDrawing(false));
};

const actions: Readonly<Record<string, () => AppThunk<Promise<unknown>>>> = {
  Delete: deleteSelected,
  Backspace: deleteSelected,
  Escape: endWork,
};

/** A text that has just been added waits for its words: the letter replaces what stands there. */
const isUnwritten = (object: FabricObject | undefined): object is TextBox =>
  object instanceof TextBox && object.text === DEFAULT_TEXT && !object.isEditing;

/** Connects the page's keys with the label. Returns how to undo that. */
export const connectKeys = ({ dispatch, getState }: Store): (() => void) => {
  const canvas = getUserCanvas();
  const present = () => getState().canvasRecord.present;
  const zoom = (way: (typeof zoomKeys)[string]) =>
    LabelSizeShapeHandler.getInstance()[way](getState().labelConfig);

  /** Moves what is selected by whole dots. Presses that follow each other are one step for undo. */
  const move = ({ left = 0, top = 0 }: { left?: number; top?: number }, dots: number) => {
    const object = canvas.getActiveObject();
    if (!object || object.hideOnPrint || present().objects.some(({ editing }) => editing)) return;
    object.set({ left: object.left + left * dots, top: object.top + top * dots });
    object.setCoords();
    const moved = canvas.getActiveObjects().map(({ uuid }) => uuid);
    const isAlone = !(object instanceof ActiveSelection);
    void dispatch(inBurst(`move ${moved}`, () => commitObjectModified(isAlone ? object : null)));
  };

  const keydown = (event: KeyboardEvent) => {
    if (isFocusInTextField() || present().lockMovement) return;
    const { key, shiftKey } = event;
    if (event.ctrlKey || event.metaKey) {
      const way = zoomKeys[key];
      if (way) return zoom(way);
    }
    if (getState().ui.tabIndex !== UI_TAB_DESIGN || isButtonHeld) return;
    const arrow = arrows[key];
    if (arrow && canvas.getActiveObject()) {
      event.preventDefault();
      void inTurn(async () => move(arrow, shiftKey ? 10 : 1));
      return;
    }
    const act = actions[key];
    const selected = canvas.getActiveObject();
    if (act) void inTurn(async () => void (await dispatch(act())));
    else if (isLetter(event) && isUnwritten(selected)) selected.enterEditing();
  };

  /** What other programs paste into a text that waits for its words are these. Objects come as they were copied. */
  const pasteWords = async (event: ClipboardEvent) => {
    const text = canvas.getActiveObject();
    if (isFocusInTextField() || !isUnwritten(text)) return;
    event.preventDefault();
    const words = event.clipboardData?.getData('text').replaceAll('\r', '');
    if (!words || (await isOfCopiedObject(words))) return dispatch(editLabel('paste'));
    text.enterEditing();
    // All of it is selected by then.
    await Promise.resolve();
    document.execCommand('insertText', false, words);
  };

  const awaitWords = () => {
    const text = canvas.getActiveObject();
    if (isUnwritten(text) && !isFocusInTextField() && !present().lockMovement) awaitInput(text);
  };
  canvas.on({ 'selection:created': awaitWords, 'selection:updated': awaitWords, 'mouse:up': awaitWords });

  let travel = 0;
  const wheel = ({ ctrlKey, deltaY }: WheelEvent) => {
    if (!ctrlKey) return;
    travel += deltaY;
    if (Math.abs(travel) <= WHEEL_STEP) return;
    zoom(travel > 0 ? 'handleZoomOut' : 'handleZoomIn');
    travel = 0;
  };

  /** What a click presses keeps no keys, except in an object's panel: the next ones are meant for the label. */
  const click = ({ detail }: MouseEvent) => {
    // By then what it opens has taken the focus.
    if (detail > 0)
      setTimeout(() => {
        leavePressed();
        awaitWords();
      });
  };

  // A button that is released outside the window is seen to be up when the pointer comes back.
  let isButtonHeld = false;
  const follow = ({ buttons }: PointerEvent) => {
    isButtonHeld = (buttons & 1) === 1;
  };

  const listening = new AbortController();
  const { signal } = listening;
  addEventListener('keydown', keydown, { signal });
  addEventListener('paste', pasteWords, { signal });
  addEventListener('click', click, { signal });
  addEventListener('wheel', wheel, { signal, passive: true });
  addEventListener('pointerdown', follow, { signal, capture: true });
  addEventListener('pointerup', follow, { signal, capture: true });
  addEventListener('pointermove', follow, { signal, capture: true });
  return () => {
    listening.abort();
    canvas.off({ 'selection:created': awaitWords, 'selection:updated': awaitWords, 'mouse:up': awaitWords });
  };
};

const PRESSED = 'button, [role=tab], [type=checkbox], [type=radio]';
/** Lists are gone through by keys, and popups stay open while their menus are in use. */
const KEEPS_KEYS = '[aria-haspopup]:not([role=tab]), [role=combobox]';
const APART = '[data-keys=panel], [role=dialog], [role=menu], [role=listbox], [role=grid]';

const leavePressed = (): void => {
  const focused = document.activeElement as HTMLElement | null;
  if (focused?.matches(PRESSED) && !focused.matches(KEEPS_KEYS) && !focused.closest(APART)) focused.blur();
};

/** Also a key of which the input method makes a letter, as of "n" in "日本". */
const isLetter = ({ key, keyCode, ctrlKey, metaKey }: KeyboardEvent): boolean =>
  !(ctrlKey || metaKey) && (key.length === 1 || key === 'Process' || keyCode === 229);
