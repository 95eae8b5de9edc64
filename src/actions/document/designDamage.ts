import type { AppStateRecord, CanvasObjectRecord } from '../../model/records';
import { getUserCanvas } from '../../render/canvases';
import { isStandIn } from '../../render/images/StandIn';

// What of the window's design can't be shown. It stays in the design, and nobody prints it unseen.

/** What the file held in a form that nothing can show; saving writes it in another. */
let ofFile: readonly string[] = [];

export const noteFileDamage = (damage: readonly string[]): void => {
  ofFile = damage;
};

/** The parts that can't be shown, in words; null for a sound design. */
export const designDamage = ({ canvasRecord }: Pick<AppStateRecord, 'canvasRecord'>): string | null => {
  const canvas = getUserCanvas();
  const shows = ({ id }: CanvasObjectRecord): boolean => {
    const object = canvas.getObjectByUUID(id);
    return object !== undefined && !isStandIn(object);
  };
  const unshown = canvasRecord.present.objects.filter((object) => !shows(object)).map(nameOf);
  const damage = [...unshown, ...ofFile];
  return damage.length > 0 ? damage.join(', ') : null;
};

const nameOf = ({ type, config }: CanvasObjectRecord): string => {
  const kind = kinds.find(([start]) => type.startsWith(start))?.[1] ?? 'object';
  const text = typeof config.text === 'string' ? config.text.split('\n')[0].slice(0, 40) : '';
  return text ? `the ${kind} "${text}"` : `a ${kind}`;
};

const kinds = [
  ['ELEMENT_TEXT', 'text'],
  ['ELEMENT_BARCODE', 'barcode'],
  ['ELEMENT_IMAGE', 'picture'],
  ['ELEMENT_SHAPE', 'shape'],
  ['ELEMENT_DRAW', 'drawing'],
] as const;
