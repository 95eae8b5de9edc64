import { expect, test } from 'vitest';
import { decodeText } from './text';

/** The bytes of each character of a set, read back from its decoder. */
const charactersOf = (characterSet: string): Map<string, readonly number[]> => {
  const characters = new Map<string, readonly number[]>();
  const add = (...bytes: readonly number[]) => {
    const decoder = new TextDecoder(characterSet);
    const text = decoder.decode(Uint8Array.from(bytes), { stream: true }) + decoder.decode();
    if ([...text].length === 1 && text !== '\ufffd' && !characters.has(text)) characters.set(text, bytes);
  };
  for (let byte = 0; byte < 256; byte++) add(byte);
  for (let lead = 0x80; lead < 256; lead++) for (let trail = 0x40; trail < 256; trail++) add(lead, trail);
  return characters;
};

const sets = new Map<string, Map<string, readonly number[]>>();

const encode = (text: string, characterSet: string): Uint8Array => {
  const characters = sets.get(characterSet) ?? charactersOf(characterSet);
  sets.set(characterSet, characters);
  return Uint8Array.from([...text].flatMap((character) => characters.get(character) ?? fail(character)));
};

const fail = (character: string): never => {
  throw new Error(`The set has no ${character}`);
};

const utf16 = (text: string): Uint8Array =>
  Uint8Array.from(
    [...text].flatMap((character) => [character.charCodeAt(0) & 255, character.charCodeAt(0) >> 8]),
  );

test.each([
  ['windows-1252', 'Größe\n5\n'],
  ['windows-1252', 'Name,Preis\nCafé,5 €\n'],
  ['windows-1252', 'NAME\nJosé\nMuñoz\n'],
  ['windows-1252', 'Preis\n5 €'],
  ['windows-1252', 'Title\nDon’t worry\n“Best” – ever\n'],
  ['windows-1252', 'Größe,Maß,Höhe\n1,2,3\nÖl,süß,Ü'],
  ['shift_jis', '名前,都市\n田中,東京\n'],
  ['shift_jis', '商品,価格\nりんご,100\nバナナ,200\n'],
  ['gb18030', '产品名称,规格,数量\n不锈钢螺丝,M6,100\n铜垫圈,M8,200\n塑料外壳,大号,30\n'],
  ['euc-kr', '이름,도시\n김철수,서울\n이영희,부산\n박민수,대구\n'],
  ['big5', '姓名,城市\n張三,台北\n李四,高雄\n王五,台中\n陳六,新竹\n'],
  ['windows-1251', 'Наименование,Цена\nХлеб белый,50\nМолоко,80\n'],
])('%s: %s', (characterSet, text) => {
  expect(decodeText(encode(text, characterSet))).toBe(text);
});

test('A special character far below decides', () => {
  const text = `${'plain,line\n'.repeat(20_000)}Größe,5 €\n`;
  expect(decodeText(encode(text, 'windows-1252'))).toBe(text);
  expect(decodeText(new TextEncoder().encode(text))).toBe(text);
});

test('UTF-16 and UTF-8 with and without their marks', () => {
  const text = 'NAME,Größe\n東京,5 €\n';
  expect(decodeText(utf16(text))).toBe(text);
  expect(decodeText(utf16(`\ufeff${text}`))).toBe(text);
  expect(decodeText(utf16(`\ufeff${text}`).map((_, i, all) => all[i ^ 1]!))).toBe(text);
  expect(decodeText(new TextEncoder().encode(`\ufeff${text}`))).toBe(text);
});
