import type { Values } from '../../lib/values';

// What a window can show and still be worked in. A design can come from anyone, with any number of objects.

const MOST_OBJECTS = 2000;
/** With all that lies in groups. */
const MOST_SHAPES = 20_000;
const MOST_LEVELS = 500;

export class DesignTooLarge extends Error {
  override readonly message = 'The design has more than 2,000 objects, or more than 20,000 shapes in them.';
}

/** Fails when a design's canvas holds more than a window can show. */
export const checkSize = ({ objects, fabricRep }: Values): void => {
  let level = shapesIn(fabricRep);
  if (level.length > MOST_OBJECTS || objects?.length > MOST_OBJECTS) throw new DesignTooLarge();
  let shapes = 0;
  for (let depth = 0; level.length > 0; depth++) {
    shapes += level.length;
    if (shapes > MOST_SHAPES || depth > MOST_LEVELS) throw new DesignTooLarge();
    level = level.flatMap(shapesIn);
  }
};

const shapesIn = (object: Values | null | undefined): readonly (Values | null)[] => {
  const inside = Array.isArray(object?.objects) ? object.objects : [];
  return object?.clipPath ? [...inside, object.clipPath] : inside;
};
