import { IText, type StaticCanvas, util } from 'fabric';
import type { Values } from '../../lib/values';
import { PropertiesForCloning } from '../fabricSetup';
import { CurvedText } from './CurvedText';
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
  const next = new Kind(current.text);
  next.set({
    ...look,
    styles: util.stylesFromArray(current.styles, current.text),
    lockUniScaling: Kind !== CurvedText,
  });
  if (next instanceof CurvedText) next.rescale();
  const center = current.getCenterPoint();
  const place = canvas.getObjects().indexOf(current);
  canvas.remove(current);
  canvas.insertAt(place, next);
  next.setPositionByOrigin(center, 'center', 'center');
  next.setCoords();
};
