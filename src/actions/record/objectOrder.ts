import type { Values } from '../../lib/values';
import type { CanvasRecord } from '../../model/records';

/** The record with its serialised objects in the order of its object records; null when they already are. */
export const verifyObjectOrderValidity = (record: CanvasRecord): CanvasRecord | null => {
  const serialised: readonly (Values | null)[] | undefined = record.fabricRep.objects;
  if (!serialised) return null;
  const wrong = record.objects.flatMap(({ id }, i) =>
    serialised[i] && serialised[i].uuid !== id ? [i] : [],
  );
  if (wrong.length === 0) return null;
  for (const i of wrong)
    console.warn(
      `verifyObjectOrderValidity index ${i} wrong: ${record.objects[i].id} !== ${serialised[i]?.uuid}`,
    );
  const byId = new Map(serialised.map((object) => [object?.uuid, object]));
  const objects = record.objects.map(({ id }) => byId.get(id) ?? null);
  return { ...record, fabricRep: { ...record.fabricRep, objects } };
};
