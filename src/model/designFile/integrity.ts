import { valueHash } from '../../lib/valueHash';
import type { AppSavedRecord } from '../records';

const hashedParts = ['labelConfig', 'canvasRecord', 'ui', 'live'] as const;

/** The text in which a design file keeps the hash of one of its parts. */
export const base64Hash = (record: unknown): string => btoa(String(valueHash(record)));

export const checkValidHash = (record: unknown, hash: unknown): boolean =>
  base64Hash(record) === (hash || '');

export const hashesOf = (
  saved: Pick<AppSavedRecord, (typeof hashedParts)[number]>,
): AppSavedRecord['hashes'] =>
  Object.fromEntries(hashedParts.map((part) => [`_${part}`, base64Hash(saved[part])]));

/** Whether the parts are what was written; files from before the hashes have no version and pass. */
export const checkSavedIntegrity = (saved: AppSavedRecord): boolean =>
  saved.version === null ||
  hashedParts.every((part) => checkValidHash(saved[part], saved.hashes[`_${part}`]));

/** Whether every object's record has its object on the serialised canvas, by their number. */
export const hasSameObjectCount = ({ canvasRecord }: Pick<AppSavedRecord, 'canvasRecord'>): boolean => {
  const { objects, fabricRep } = canvasRecord;
  if (!Array.isArray(objects) || !Array.isArray(fabricRep?.objects)) return false;
  return present(objects) === present(fabricRep.objects);
};

const present = (list: readonly unknown[]): number =>
  list.filter((entry) => entry !== null && entry !== undefined).length;
