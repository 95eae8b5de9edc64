/** Longer than any tag that means something. */
export const MOST_TAG_LENGTH = 100;

/** Where the tag closes that was opened before `from`, past all tags of the same name between; -1 when it doesn't. */
export type FindClose = (name: string, from: number) => number;

/** Reads all tags of a text once, so that many of them, open or nested, take no more time than few. */
export const closingTags = (source: string): FindClose => {
  let tags: Map<string, Tags> | undefined;
  return (name, from) => {
    tags ??= tagsIn(source);
    const known = tags.get(name);
    if (!known) return -1;
    known.firstClose ??= firstCloses(known);
    const { at, firstClose } = known;
    return at[firstClose[firstFrom(at, from)] ?? -1] ?? -1;
  };
};

/** The tags of one name, in the order of the text. */
interface Tags {
  readonly at: number[];
  readonly closes: boolean[];
  /** For each tag the first one from there on that closes more than was opened since; -1 without one. */
  firstClose?: number[];
}

const tagsIn = (source: string): Map<string, Tags> => {
  const tags = new Map<string, Tags>();
  for (let at = source.indexOf('<'); at >= 0; at = source.indexOf('<', at + 1)) {
    const name = nameAt(source, at);
    if (name === null) continue;
    const closes = name.startsWith('/');
    const key = closes ? name.slice(1) : name;
    const known = tags.get(key) ?? { at: [], closes: [] };
    tags.set(key, known);
    known.at.push(at);
    known.closes.push(closes);
  }
  return tags;
};

const nameAt = (source: string, at: number): string | null => {
  if (source.startsWith('<color ', at)) return 'color';
  const inside = source.slice(at + 1, at + MOST_TAG_LENGTH);
  const end = inside.indexOf('>');
  // Only with a value it is a colour's tag.
  return end < 0 || inside.startsWith('color>') ? null : inside.slice(0, end);
};

const firstCloses = ({ closes }: Tags): number[] => {
  const first: number[] = Array(closes.length + 1).fill(-1);
  for (let tag = closes.length - 1; tag >= 0; tag--) {
    const next = first[tag + 1]!;
    if (closes[tag]) first[tag] = tag;
    else if (next >= 0) first[tag] = first[next + 1]!;
  }
  return first;
};

/** The index of the first position that isn't before `from`. */
const firstFrom = (positions: readonly number[], from: number): number => {
  let low = 0;
  let high = positions.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if (positions[middle]! < from) low = middle + 1;
    else high = middle;
  }
  return low;
};
