import type { FabricText, IText } from 'fabric';
import { isStandIn } from '../images/StandIn';
import { CurvedText } from '../text/CurvedText';
import { changeTextType } from '../text/changeTextType';
import { fitText } from '../text/fit';
import { calcFontSizeWithCanvasObject } from '../text/pointSize';
import { showText } from '../text/showText';
import { setStyledText } from '../text/styledText';
import type { KindOnCanvas, SettingRule } from './kind';
import { setAutoFit, setFont, setPointSize, toggleMarkup } from './textSettings';

/** The text is laid out anew after each change, by its record. */
const byLayout: SettingRule = () => {};
const changeType: SettingRule = ({ object, config }) => changeTextType(object.uuid, object.canvas!, config);

export const text: KindOnCanvas = {
  show: (object, { record, substitution, state }) =>
    showText(object as IText, record, substitution, state.fonts),

  drawAfterChange: (edit) => {
    const textObject = edit.object as IText;
    if (textObject.isEditing) return;
    edit.showText();
    fitText(textObject);
  },

  refresh: (object, { config }, { fonts }) => {
    if (!isStandIn(object)) setStyledText(object as FabricText, config.text, fonts);
  },

  measure: (config, object) => {
    if (object instanceof CurvedText) return null;
    const calcPtSize = calcFontSizeWithCanvasObject(object as IText);
    return calcPtSize === config.calcPtSize ? null : { sizes: { calcPtSize }, isChanged: true };
  },

  settings: {
    text: byLayout,
    capitalize: byLayout,
    substring: byLayout,
    removeEmptyLines: byLayout,
    removeEmptyLinesIgnorePunct: byLayout,
    splitByGrapheme: byLayout,
    calcPtSize: setPointSize,
    fontId: setFont,
    fontWeight: (edit) => toggleMarkup(edit, 'b'),
    fontStyle: (edit) => toggleMarkup(edit, 'i'),
    underline: (edit) => toggleMarkup(edit, 'u'),
    autoFit: setAutoFit,
    multiline: changeType,
    curved: changeType,
  },
};
