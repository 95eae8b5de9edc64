import { type FabricObject, IText } from 'fabric';
import { request } from '../../messages/window/messages';
import { CANVAS_DPI } from '../../model/windowDpi';
import type { ObjectEdit } from '../changes/ObjectEdit';
import { BrowserFontManager } from '../fonts/BrowserFontManager';
import { CurvedText } from '../text/CurvedText';
import { fitText, givenWidth, widthToKeep } from '../text/fit';
import { changePtSize } from '../text/pointSize';
import { TextBox } from '../text/TextBox';

export const setPointSize = async (edit: ObjectEdit): Promise<void> => {
  const points = edit.value;
  applyPointSize(edit, edit.object, points);
  for (const object of await othersToChange(edit, 'font size change')) {
    applyPointSize(edit, object, points);
    edit.store({ calcPtSize: points }, object.uuid);
  }
};

export const setFont = async (edit: ObjectEdit): Promise<void> => {
  const fontId = edit.value;
  if (!fontId) return;
  applyFont(edit, edit.object, fontId);
  for (const object of await othersToChange(edit, 'font change')) applyFont(edit, object, fontId);
};

/** Puts the tags around the selected characters or the whole text, or takes all of them away. */
export const toggleMarkup = (edit: ObjectEdit, letter: 'b' | 'i' | 'u'): void => {
  const { object } = edit;
  if (!(object instanceof IText)) return;
  // While it is typed in, the object shows the text with its markup.
  const { isEditing, selectionStart, selectionEnd } = object;
  const characters = [...object._text];
  const text: string = isEditing ? characters.join('') : (edit.config.text ?? '');
  if (isEditing) {
    // Quietly: what it means for the record is a part of this change.
    object.exitEditingImpl();
    edit.endEditing();
  }
  const [opening, closing] = [`<${letter}>`, `</${letter}>`];
  const part = (from: number, to?: number): string => characters.slice(from, to).join('');
  if (text.includes(opening)) {
    edit.store({ text: text.replaceAll(new RegExp(`</?${letter}>`, 'gi'), '') });
  } else if (isEditing && selectionStart < selectionEnd) {
    const inside = part(selectionStart, selectionEnd);
    edit.store({ text: `${part(0, selectionStart)}${opening}${inside}${closing}${part(selectionEnd)}` });
  } else {
    edit.store({ text: `${opening}${text}${closing}` });
  }
};

/** Begins or ends fitting the longest line into the box, at the size that the text has now. */
export const setAutoFit = (edit: ObjectEdit): void => {
  const { object, config } = edit;
  const staticWidth =
    object instanceof TextBox || !(object instanceof IText)
      ? givenWidth(object, config)
      : widthToKeep(object);
  object.set({ autoFit: config.autoFit, staticWidth, scaleMax: object.scaleX });
  if (!config.autoFit && config.calcPtSize) applyPointSize(edit, object, config.calcPtSize);
};

const applyPointSize = (edit: ObjectEdit, object: FabricObject, points: number | string): void => {
  if (!(object instanceof IText) || object.isEditing) return;
  const { config } = edit.recordOf(object.uuid);
  const covered = givenWidth(object, config) * object.scaleX;
  changePtSize(object.uuid, object.canvas!, points, CANVAS_DPI / edit.state.labelConfig.dpi);
  if (object instanceof CurvedText) return;
  const isBox = object.type === TextBox.type;
  object.scaleMax = isBox && config.autoFit ? object.scaleX : 0;
  if (!isBox) return;
  // The box covers as much of the label as before.
  const width = covered / object.scaleX;
  object.set({ width, staticWidth: width });
  fitText(object);
};

const applyFont = (edit: ObjectEdit, object: FabricObject, fontId: string): void => {
  const settings = BrowserFontManager.getInstance().setElementFontId(object, fontId);
  if (settings) edit.store(settings, object.uuid);
  edit.showText(object);
};

/** The other selected texts, when there are any and the user wants them changed too. */
const othersToChange = async (edit: ObjectEdit, change: string): Promise<readonly FabricObject[]> => {
  const { peers, object } = edit;
  if (peers.length < 2) return [];
  try {
    const { response } = await request('messageBox', {
      type: 'question',
      message: `Apply ${change} to all ${peers.length} selected text objects?`,
      buttons: ['Apply to All', 'Only This One'],
      defaultId: 0,
      cancelId: 1,
    });
    return response === 0 ? peers.filter((peer) => peer !== object) : [];
  } catch (error) {
    console.error('applyToOtherSelected', error);
    return [];
  }
};
