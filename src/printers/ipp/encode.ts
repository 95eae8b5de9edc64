/*
 * Builds the bytes of a request to a printer, up to where a document may follow. Small helpers
 * pair a tag with a value's bytes; encodeRequest then writes the fixed head, the attributes of the
 * operation, those of a job if there are any, and the end tag. Collections are flattened by encode
 * calling itself, and field writes the layout that all values share.
 */
import { Tag } from './tags';

export const Operation = {
  PrintJob: 0x0002,
  GetJobAttributes: 0x0009,
  GetPrinterAttributes: 0x000b,
  CupsGetPrinters: 0x4002,
  /** Of the printer's driver. */
  CupsGetDescription: 0x400f,
} as const;

/** A value as it travels. */
interface Value {
  readonly tag: number;
  readonly data: Buffer;
  readonly members?: Attributes;
}

type Attributes = Readonly<Record<string, Value | readonly Value[]>>;

const ofText =
  (tag: number) =>
  (text: string): Value => ({ tag, data: Buffer.from(text) });
const ofNumber =
  (tag: number) =>
  (number: number): Value => {
    const data = Buffer.alloc(4);
    data.writeInt32BE(number);
    return { tag, data };
  };

export const name = ofText(Tag.name);
export const keyword = ofText(Tag.keyword);
const uri = ofText(Tag.uri);
export const mimeType = ofText(Tag.mimeType);
export const integer = ofNumber(Tag.integer);
export const enumeration = ofNumber(Tag.enum);
export const boolean = (value: boolean): Value => ({ tag: Tag.boolean, data: Buffer.from([Number(value)]) });
export const collection = (members: Attributes): Value => ({
  tag: Tag.collection,
  data: Buffer.alloc(0),
  members,
});

export interface IppRequest {
  readonly operation: number;
  readonly printerUri: string;
  readonly attributes?: Attributes;
  readonly jobAttributes?: Attributes;
}

const VERSION = [2, 0];

let lastId = 0;

/** The request's head; a document follows it. */
export const encodeRequest = ({ operation, printerUri, attributes, jobAttributes }: IppRequest): Buffer => {
  // Runs from 1 to 0x7fffffff and then starts at 1 again, so it is never 0 and fits the signed 32
  // bits written below.
  lastId = (lastId % 0x7fffffff) + 1;
  const head = Buffer.alloc(8);
  head.set(VERSION);
  head.writeUInt16BE(operation, 2);
  head.writeInt32BE(lastId, 4);
  // The protocol wants the charset first and the language second. Spread ahead of the caller's
  // attributes, these keys keep their places even if one is given again.
  const first: Attributes = {
    'attributes-charset': ofText(Tag.charset)('utf-8'),
    'attributes-natural-language': ofText(Tag.language)('en'),
    'printer-uri': uri(printerUri),
  };
  return Buffer.concat([
    head,
    Buffer.from([Tag.operation]),
    ...encodeAll({ ...first, ...attributes }),
    ...(jobAttributes ? [Buffer.from([Tag.job]), ...encodeAll(jobAttributes)] : []),
    Buffer.from([Tag.end]),
  ]);
};

/**
 * Only the first of several values carries the name; the empty one of the others marks them as its
 * continuation. An empty list writes nothing.
 */
const encodeAll = (attributes: Attributes): Buffer[] =>
  Object.entries(attributes).flatMap(([title, values]) =>
    [values].flat().flatMap((value, i) => encode(i === 0 ? title : '', value as Value)),
  );

const encode = (title: string, { tag, data, members }: Value): Buffer[] => {
  const own = field(tag, title, data);
  if (!members) return [own];
  // A member's name travels as a value of its own, and the member's values follow it without a
  // name.
  const inside = Object.entries(members).flatMap(([member, values]) => [
    field(Tag.memberName, '', Buffer.from(member)),
    ...[values].flat().flatMap((value) => encode('', value as Value)),
  ]);
  return [own, ...inside, field(Tag.endCollection, '', Buffer.alloc(0))];
};

const field = (tag: number, title: string, data: Buffer): Buffer => {
  // Lengths count bytes, not characters, and are written high byte first: 300 becomes 1 and 44.
  const bytes = Buffer.from(title);
  const head = Buffer.from([tag, bytes.length >> 8, bytes.length & 255]);
  return Buffer.concat([head, bytes, Buffer.from([data.length >> 8, data.length & 255]), data]);
};
