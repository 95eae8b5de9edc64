import type { Records } from './rows';
import { decodeText } from './text';

// Contact cards: each becomes a record, and each kind of entry a column such as PHONE_CELL or ADDRESS_HOME_CITY.

/** Entries that say nothing about the contact. */
const SKIPPED = new Set(
  'BEGIN END VERSION PRODID UID REV PHOTO LOGO SOUND KEY SORT-STRING CLASS MAILER PROFILE SOURCE'.split(' '),
);

const NAMES: Readonly<Record<string, string>> = {
  FN: 'FULL_NAME',
  N: 'NAME',
  ADR: 'ADDRESS',
  TEL: 'PHONE',
  ORG: 'COMPANY',
  BDAY: 'BIRTHDAY',
};

/** Entries whose value has parts. */
const PARTS: Readonly<Record<string, readonly string[]>> = {
  N: ['LAST', 'FIRST', 'MIDDLE', 'PREFIX', 'SUFFIX'],
  ADR: ['PO_BOX', 'EXTENDED', 'STREET', 'CITY', 'STATE', 'ZIP', 'COUNTRY'],
};

/** The columns' names, then the cards. */
export const readCards = (text: string): Records => {
  const cards: Map<string, string>[] = [];
  const taken = new Set<string>();
  for (const line of entriesOf(text)) {
    const entry = readEntry(line);
    if (entry.name === 'BEGIN') {
      cards.push(new Map());
      taken.clear();
    }
    const card = cards.at(-1);
    if (!card || SKIPPED.has(entry.name) || entry.name.startsWith('X-AB')) continue;
    const columns = columnsOf(entry).filter(([, value]) => value);
    // Of two addresses of one type the first counts: one's street with the other's flat exists nowhere.
    if (!taken.has(entry.column)) for (const [column, value] of columns) card.set(column, value);
    if (columns.length > 0) taken.add(entry.column);
  }
  const columns = [...new Set(cards.flatMap((card) => [...card.keys()]))];
  if (columns.length === 0) return [];
  return [columns, ...cards.map((card) => columns.map((column) => card.get(column) ?? ''))];
};

/** Entries may be folded: a line that begins with a blank goes on, and one that ends with "=" in the older form. */
const entriesOf = (text: string): string[] =>
  text
    .replace(/\r\n?/g, '\n')
    .replace(/\n[ \t]/g, '')
    .replace(/^([^:\n]*QUOTED-PRINTABLE[^:\n]*:(?:[^\n]*=\n)+[^\n]*)/gim, (entry) =>
      entry.replace(/=\n/g, ''),
    )
    .split('\n');

interface Entry {
  readonly name: string;
  /** Such as PHONE_CELL; an address has one for each part. */
  readonly column: string;
  readonly value: string;
}

const readEntry = (line: string): Entry => {
  const [, group = '', rest = ''] = /^((?:"[^"]*"|[^":])*):?(.*)$/s.exec(line) ?? [];
  const [name = '', ...parameters] = group.split(';');
  const settings = parameters.map((parameter) => {
    const [key = '', value] = parameter.toUpperCase().split('=');
    // The older form writes TEL;HOME for TEL;TYPE=HOME.
    return value === undefined ? { key: 'TYPE', value: key } : { key, value: value.replaceAll('"', '') };
  });
  const types = settings.filter(({ key }) => key === 'TYPE').flatMap(({ value }) => value.split(','));
  const isQuoted = settings.some(({ value }) => value === 'QUOTED-PRINTABLE');
  const shown = types.filter((type) => !/^(PREF|QUOTED-PRINTABLE|BASE64|8BIT|)$/.test(type));
  // A group such as "item1." ties entries together.
  const plainName = name.replace(/^.*\./, '').toUpperCase();
  return {
    name: plainName,
    column: [NAMES[plainName] ?? plainName, ...shown].join('_'),
    value: isQuoted ? unquoted(rest) : rest,
  };
};

const unquoted = (text: string): string => {
  const bytes = text.replace(/=([0-9A-F]{2})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16)));
  return decodeText(Uint8Array.from(bytes, (character) => character.charCodeAt(0)));
};

const columnsOf = ({ name, column, value }: Entry): [string, string][] => {
  const parts = PARTS[name];
  if (!parts) return [[column, plain(value).replace(/;$/, '')]];
  return value.split(/(?<!\\);/).map((part, index) => [`${column}_${parts[index] ?? index}`, plain(part)]);
};

const plain = (value: string): string =>
  value.replace(/\\(.)/gs, (_, character) => (/n/i.test(character) ? '\n' : character)).trim();
