/**
 * A 32-bit hash of what JSON keeps of a value: equal for equal values, whatever the order of an object's keys,
 * and the same for an ordered map as for the object that it becomes.
 */
export const valueHash = (value: unknown): number => {
  if (typeof value !== 'object' || value === null) return textHash(JSON.stringify(value) ?? 'null');
  if (Array.isArray(value))
    return value.reduce<number>((hash, part) => mix(hash, valueHash(part)), textHash('[]'));
  let hash = textHash('{}');
  for (const [key, member] of value instanceof Map ? value : Object.entries(value))
    if (member !== undefined) hash = (hash + mix(textHash(key), valueHash(member))) | 0;
  return hash;
};

const textHash = (text: string): number => {
  let hash = 0x811c9dc5;
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), 0x01000193);
  return hash;
};

const mix = (hash: number, next: number): number => {
  const mixed = Math.imul(hash ^ next, 0x85ebca6b) + hash;
  return mixed ^ (mixed >>> 15);
};
