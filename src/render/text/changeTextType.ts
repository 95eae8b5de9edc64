import { IText, type StaticCanvas, util } from 'fabric';
import type { Values } from '../../lib/values';
import { PropertiesForCloning } from '../fabricSetup';
import { CurvedText } from './CurvedText';
import { fitText, widthToKeep } from './fit';
import { TextBox } from './TextBox';

/** Puts a text object of the kind that the settings ask for in the place of the present one. */
export const changeTextType = (uuid: string, canvas: StaticCanvas, config: Values): void => {
  const current = canvas.getObjectByUUID(uuid) as IText | undefined;
  if (!current) {
    console.warn('text-handler changeTextType current text is null');
    return;
  }
  current.exitEditing();
  const Kind = config.multiline ? TextBox : config.curved ? CurvedText : IText;
  if (current.type === Kind.type) return;

  const { type: _, path: __, ...look }: Values = current.toObject(PropertiesForCloning as never[]);
  const next = new Kind(current.text) as IText;
  // Letters that a curve has made smaller are as large again as they were meant.
  const meantScale = current instanceof CurvedText ? current.scaleXTarget : null;
  next.set({
    ...look,
    width: widthToKeep(current),
    scaleX: meantScale ?? current.scaleX,
    scaleY: meantScale ?? current.scaleY,
    scaleXTarget: null,
    arcWidthTarget: null,
    arcHeightTarget: null,
    styles: util.stylesFromArray(current.styles, current.text),
    lockUniScaling: Kind !== CurvedText,
  });
  // First: a text of other lines has another centre.
  fitText(next);
  const center = current.getCenterPoint();
  const place = canvas.getObjects().indexOf(current);
  canvas.remove(current);
  canvas.insertAt(place, next);
  next.setPositionByOrigin(center, 'center', 'center');
  next.setCoords();
};
