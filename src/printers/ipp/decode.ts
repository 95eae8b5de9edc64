/*
 * Turns the bytes of a printer's answer into its status, its attributes by group and the data
 * behind them. A single pass moves one shared position through the bytes, opens a group at each
 * low tag and files values under the last name read; the groups are then sorted into the reply.
 * Where a step throws on malformed bytes, the caller gets one plain error instead.
 */
import { Tag } from './tags';

/** The values of each attribute: texts, numbers, booleans; null for others, such as collections. */
export type AttributeValues = Readonly<Record<string, readonly (string | number | boolean | null)[]>>;

export interface IppReply {
  readonly status: number;
  readonly operation: AttributeValues;
  /** What the request asked about: one entry for each printer. */
  readonly printers: readonly AttributeValues[];
  readonly job: AttributeValues;
  /** The names of what the printer would not take. */
  readonly unsupported: readonly string[];
  /** What follows the attributes. */
  readonly data: Buffer;
}

export const decodeReply = (bytes: Buffer): IppReply => {
  try {
    return decode(bytes);
  } catch {
    throw new Error('The answer is not in the printing protocol');
  }
};

const decode = (bytes: Buffer): IppReply => {
  const groups: { tag: number; attributes: Record<string, (string | number | boolean | null)[]> }[] = [];
  const status = bytes.readUInt16BE(2);
  // The version takes bytes 0 and 1, the status 2 and 3, and the request's number 4 to 7, so the
  // attributes begin at 8.
  let at = 8;
  let depth = 0;
  let title = '';
  const take = (): Buffer => {
    const start = at + 2;
    at = start + bytes.readUInt16BE(at);
    // subarray would silently shorten a value that runs past the end, so too great a length has to
    // fail here.
    if (at > bytes.length) throw new RangeError();
    return bytes.subarray(start, at);
  };
  for (;;) {
    const tag = bytes.readUInt8(at++);
    if (tag === Tag.end) break;
    if (tag < 0x10) {
      // The names come from the other side. Without a prototype, one such as "constructor" finds
      // no inherited value below.
      groups.push({ tag, attributes: Object.create(null) });
      continue;
    }
    const own = take().toString();
    const data = take();
    if (tag === Tag.endCollection) depth--;
    else if (depth === 0) {
      // An empty name marks a further value of the attribute before it.
      title = own || title;
      const { attributes } = groups.at(-1)!;
      attributes[title] ??= [];
      attributes[title]!.push(readValue(tag, data));
    }
    // Raised only after the opening tag was read, so a collection leaves one null and its members
    // are skipped.
    if (tag === Tag.collection) depth++;
  }
  const ofGroup = (tag: number) => groups.filter((group) => group.tag === tag);
  return {
    status,
    operation: ofGroup(Tag.operation)[0]?.attributes ?? {},
    printers: ofGroup(Tag.printer).map(({ attributes }) => attributes),
    job: ofGroup(Tag.job)[0]?.attributes ?? {},
    unsupported: ofGroup(Tag.unsupported).flatMap(({ attributes }) => Object.keys(attributes)),
    data: bytes.subarray(at),
  };
};

const readValue = (tag: number, data: Buffer): string | number | boolean | null => {
  if (tag === Tag.integer || tag === Tag.enum) return data.readInt32BE(0);
  if (tag === Tag.boolean) return data[0] !== 0;
  // The language comes first.
  if (tag === Tag.textWithLanguage || tag === Tag.nameWithLanguage)
    return data.subarray(4 + data.readUInt16BE(0)).toString();
  return tag >= 0x40 && tag < 0x60 ? data.toString() : null;
};
