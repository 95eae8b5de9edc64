import type { StaticCanvas } from 'fabric';
import { ELEMENT_IMAGE_DYNAMIC } from '../../model/constants';
import { objectKinds } from '../../model/objectKinds';
import { getOpenFile } from '../../model/openFile';
import type { AppStateRecord, CanvasObjectRecord } from '../../model/records';
import { getUserCanvas } from '../../render/canvases';
import { pictureSettled } from '../../render/images/pictureLoading';
import { showsPlaceholder } from '../../render/images/placeholder';
import { isStandIn } from '../../render/images/StandIn';

// What of the window's design can't be shown. It stays in the design, and nobody prints it unseen.

/** The parts that can't be shown on a canvas, in words; null for a sound design. */
export const designDamage = (
  { canvasRecord }: Pick<AppStateRecord, 'canvasRecord'>,
  canvas: StaticCanvas = getUserCanvas(),
): string | null => {
  const shown = new Set(
    canvas
      .getObjects()
      .filter((object) => !isStandIn(object))
      .map(({ uuid }) => uuid),
  );
  const shows = ({ id }: CanvasObjectRecord): boolean => shown.has(id);
  const unshown = canvasRecord.present.objects.filter((object) => !shows(object)).map(nameOf);
  const damage = [...unshown, ...getOpenFile().damage];
  return damage.length > 0 ? damage.join(', ') : null;
};

const nameOf = ({ type, config }: CanvasObjectRecord): string => {
  const title = objectKinds[type]?.title ?? 'Object';
  const text = typeof config.text === 'string' ? config.text.split('\n')[0].slice(0, MOST_LETTERS) : '';
  return text ? `${title} "${text}"` : title;
};

const MOST_LETTERS = 40;

/** What pictures are to be loaded from for the shown row and isn't found here, once all have been tried. */
export const missingPictures = async ({
  canvasRecord,
}: Pick<AppStateRecord, 'canvasRecord'>): Promise<string[]> => {
  const canvas = getUserCanvas();
  const loaded = canvasRecord.present.objects.flatMap(({ id, type, config }) => {
    const object = canvas.getObjectByUUID(id);
    return object && type === ELEMENT_IMAGE_DYNAMIC && !config.hideOnError ? [{ object, config }] : [];
  });
  await Promise.allSettled(loaded.map(({ object }) => pictureSettled(object)));
  const sources = loaded
    .filter(({ object }) => showsPlaceholder(object))
    .map(({ object, config }) => String(object.renderedText ?? config.text ?? '').trim());
  return [...new Set(sources)].filter((source) => source !== '' && !/^(data:|<)/.test(source));
};
