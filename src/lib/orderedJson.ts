// JSON with ordered maps. Objects move keys such as "10" and "2" to their front, so a map whose order counts
// is a Map in the program and an ordinary object in the text.

/** As JSON.stringify, with every Map as an object whose members keep the map's order. */
export const toJson = (value: unknown): string => {
  if (!holdsMap(value)) return JSON.stringify(value) ?? 'null';
  if (Array.isArray(value)) return `[${value.map(toJson).join()}]`;
  const members = value instanceof Map ? [...value] : Object.entries(value as object);
  const texts = members
    .filter(([, member]) => member !== undefined)
    .map(([key, member]) => `${JSON.stringify(String(key))}:${toJson(member)}`);
  return `{${texts.join()}}`;
};

const holdsMap = (value: unknown): boolean => {
  if (typeof value !== 'object' || value === null) return false;
  if (value instanceof Map) return true;
  for (const key in value) if (holdsMap(value[key as keyof typeof value])) return true;
  return false;
};

// A key of digits stays in its place while it carries this private character.
const mark = '\uE000';
const digitKeys = new RegExp(`(?<!\\\\)"(${mark}*\\d+)"(?=\\s*:)`, 'g');
const isMarked = new RegExp(`^${mark}+\\d+$`);
const unmark = (key: string): string => (key.startsWith(mark) && isMarked.test(key) ? key.slice(1) : key);

/** Parses a text whose objects still know the order of their members: `asMap` and `asValue` finish its parts. */
export const parseOrdered = (text: string): unknown => JSON.parse(text.replace(digitKeys, `"${mark}$1"`));

/** Turns a part into plain values, in place: it is used up. */
export const asValue = (part: unknown): unknown => {
  if (typeof part !== 'object' || part === null) return part;
  if (Array.isArray(part)) {
    part.forEach(asValue);
    return part;
  }
  const members = part as Record<string, unknown>;
  for (const key in members) {
    const member = asValue(members[key]);
    const name = unmark(key);
    if (name === key) continue;
    delete members[key];
    members[name] = member;
  }
  return part;
};

/** Turns an object into a Map in the order of the text. */
export const asMap = (part: object): ReadonlyMap<string, unknown> =>
  new Map(Object.entries(part).map(([key, member]) => [unmark(key), asValue(member)]));
