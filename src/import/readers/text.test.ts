/*
 * Checks that bytes come back as the text they were made from, whatever set they were saved in.
 * Since `TextEncoder` writes UTF-8 alone, `charactersOf` turns `decode` around into a table from
 * characters to bytes, which `encode` looks up and `sets` keeps. The bytes then go through
 * `decodeText` or `readText`, often with a locale or with what an earlier reading told. As
 * `encode` and the reader share `decode`, the tests judge which set is chosen, not its tables.
 */
import { expect, test } from 'vitest';
import { decode } from './decode';
import { decodeText, readText } from './text';

/** The bytes of each character of a set, read back from its decoder. */
const charactersOf = (characterSet: string): Map<string, readonly number[]> => {
  const characters = new Map<string, readonly number[]>();
  const add = (...bytes: readonly number[]) => {
    const text = decode(Uint8Array.from(bytes), characterSet);
    // Two bytes that are two letters of their own, as C3 A9 is "Ã©" in windows-1252, have length 2
    // and drop out. The first bytes found for a character stay.
    if ([...text].length === 1 && text !== '\ufffd' && !characters.has(text)) characters.set(text, bytes);
  };
  // Single bytes go first, so that no pair takes the place of a plain letter.
  for (let byte = 0; byte < 256; byte++) add(byte);
  // Longer sequences, such as the four bytes of gb18030, aren't tried: a character that needs them
  // ends in `fail`.
  for (let lead = 0x80; lead < 256; lead++) for (let trail = 0x40; trail < 256; trail++) add(lead, trail);
  return characters;
};

/**
 * A table takes over 24,000 calls of `decode`, so the tests share it.
 */
const sets = new Map<string, Map<string, readonly number[]>>();

const encode = (text: string, characterSet: string): Uint8Array => {
  const characters = sets.get(characterSet) ?? charactersOf(characterSet);
  sets.set(characterSet, characters);
  // Spreading goes by code point, so a combining tone is looked up apart from its letter.
  return Uint8Array.from([...text].flatMap((character) => characters.get(character) ?? fail(character)));
};

const fail = (character: string): never => {
  throw new Error(`The set has no ${character}`);
};

/**
 * Low byte first: "東", U+6771, becomes 71 67. Characters beyond U+FFFF would lose their second
 * half.
 */
const utf16 = (text: string): Uint8Array =>
  Uint8Array.from(
    [...text].flatMap((character) => [character.charCodeAt(0) & 255, character.charCodeAt(0) >> 8]),
  );

// No locale helps here. In "Größe", two special bytes need a score above 1, and "öß" after a plain
// letter gives 2. Sets that are nearly alike need letters at different places: "ą" is B9 in
// windows-1250 and B1 in iso-8859-2.
test.each([
  ['windows-1252', 'Größe\n5\n'],
  ['windows-1252', 'Name,Preis\nCafé,5 €\n'],
  ['windows-1252', 'NAME\nJosé\nMuñoz\n'],
  ['windows-1252', 'Preis\n5 €'],
  ['windows-1252', 'Title\nDon’t worry\n“Best” – ever\n'],
  ['windows-1252', 'Größe,Maß,Höhe\n1,2,3\nÖl,süß,Ü'],
  ['windows-1252', 'Nom,Prix\nCrème brûlée,5 €\nGâteau à la fraise,7 €\n'],
  ['windows-1252', 'Navn;By\nSøren Ægidius;Ålborg\nJørgen Ås;Tromsø\n'],
  ['windows-1252', 'Inhalt\n5 m³\n7 m³\n'],
  ['windows-1252', 'Nº;Temp\n1ª;20 °C ½\n'],
  ['windows-1252', 'Item,Price\nTea,£5.00\nJam,€7.50\n'],
  ['windows-1252', 'Item,Size\nPipe™,½"\nPlate,5×7\n'],
  ['windows-1250', 'Imię,Miasto\nŁukasz Żak,Gdańsk\n'],
  ['windows-1250', 'Nazwa;Cena\nSer biały;12,50 zł\nChleb żytni;4,20 zł\n'],
  ['windows-1250', 'Név;Város\nKovács Győző;Hódmezővásárhely\nSzűcs Ödön;Győr\n'],
  ['windows-1250', 'Jméno;Město\nJiří Dvořák;Plzeň\nŽofie Nováková;Česká Lípa\n'],
  ['iso-8859-2', 'Imię,Miasto\nŁukasz Żak,Gdańsk\nJaś Wąs,Śrem\n'],
  ['windows-1253', 'Όνομα;Πόλη\nΓιώργος;Αθήνα\nΆννα;Θεσσαλονίκη\n'],
  ['windows-1254', 'Ad;Şehir\nAyşe Yıldız;İstanbul\nÖmer Çağlar;Eskişehir\n'],
  ['windows-1257', 'Vardas;Miestas\nŠarūnas Žukauskas;Šiauliai\n'],
  ['shift_jis', '名前,都市\n田中,東京\n'],
  ['gb18030', '产品名称,规格,数量\n不锈钢螺丝,M6,100\n铜垫圈,M8,200\n塑料外壳,大号,30\n'],
  ['euc-kr', '이름,도시\n김철수,서울\n이영희,부산\n박민수,대구\n'],
  ['big5', '姓名,城市\n張三,台北\n李四,高雄\n王五,台中\n陳六,新竹\n'],
  ['windows-1251', 'Наименование,Цена\nХлеб белый,50\nМолоко,80\n'],
  ['cp850', 'Name;Ort\nMüller;Köln\nJosé Muñoz;Málaga\n'],
  ['cp850', 'NAME;ORT\nMÜLLER;KÖLN\nGROß;DÜREN\n'],
  ['cp850', 'Nom;Prix\nCrème brûlée;5\nGâteau à la fraise;7\n'],
  ['cp852', 'Imię;Miasto\nŁukasz Żak;Gdańsk\nJaś Wąs;Śrem\n'],
  ['cp852', 'Jméno;Město\nJiří Dvořák;Plzeň\nŽofie Nováková;Česká Lípa\n'],
  ['cp852', 'Név;Város\nKovács Győző;Hódmezővásárhely\nSzűcs Ödön;Győr\n'],
  ['cp857', 'Ad;Şehir\nAyşe Yıldız;İstanbul\nÖmer Çağlar;Eskişehir\n'],
  ['cp775', 'Vardas;Miestas\nŠarūnas Žukauskas;Šiauliai\n'],
])('%s: %s', (characterSet, text) => {
  expect(decodeText(encode(text, characterSet))).toBe(text);
});

test.each(['‘Hidcote’ £4.99', '„Anna“', 'Drill Ø5', 'Tea…', '¡Feliz!', '«Thé» 5–7'])(
  'In America and Western Europe, the signs of %s are none of other alphabets',
  (text) => {
    // The locale changes which alphabets are tried first, and that must not change the result.
    for (const locale of ['en-US', 'de', 'fr', 'es', 'sv'])
      expect(decodeText(encode(text, 'windows-1252'), locale)).toBe(text);
  },
);

test.each([
  ['windows-1250', 'Nazwa;Miasto\nChleb żytni;Gdańsk\nSer biały;Łódź\n', 'Nazwa;Miasto\nSer;Gdańsk\n'],
  ['cp850', 'Name;Ort\nÄpfel;Köln\nMüller;Düren\n', 'Name;Ort\nÄpfel;Bonn\n'],
  ['windows-1251', 'Наименование,Цена\nХлеб белый,50\nМолоко,80\n', 'Наименование,Цена\n'],
])('A list in %s that gets shorter keeps its letters on another computer', (characterSet, list, rest) => {
  // `told` holds the set found in the full list, and stands for what a program remembers between
  // readings.
  const { text, ...told } = readText(encode(list, characterSet), 'en-US');
  expect(text).toBe(list);
  // The "ń" of "Gdańsk" is also the Spanish "ñ", a tie at 1. The remembered set is tried first,
  // and an equal score doesn't replace it.
  expect(readText(encode(rest, characterSet), 'en-US', told).text).toBe(rest);
  const inWestern = 'Name;Ort\nMüller;Köln\n';
  // What was remembered only breaks ties: in cp850 these two bytes are "³" and "÷", which fit no
  // word.
  expect(readText(encode(inWestern, 'windows-1252'), 'en-US', told).text).toBe(inWestern);
});

// "Gdańsk" and "Muñoz" both have the byte F1, so only the locale's language, tried first, can
// decide.
test.each([
  ['pl', 'Gdańsk', 'windows-1250'],
  ['pl', 'ŚLIWKI', 'windows-1250'],
  ['es', 'Muñoz', 'windows-1252'],
])('A word that two sets could hold is read as on a computer in %s', (locale, word, characterSet) => {
  expect(decodeText(encode(`${word}\n`, characterSet), locale)).toBe(`${word}\n`);
});

// The locale is a hint, not a rule: German names on a Russian computer and Hebrew on an Arabic one
// must still be recognised.
test.each([
  ['ru-RU', 'windows-1251', 'Имя;Доза\nИван Петров;5\n'],
  ['ru-RU', 'ibm866', 'Фамилия;Город\nИванов Пётр;Москва\n'],
  ['ru-RU', 'ibm866', 'ФАМИЛИЯ;ГОРОД\nИВАНОВ;МОСКВА\n'],
  ['el-GR', 'cp737', 'Όνομα;Πόλη\nΓιώργος;Αθήνα\n'],
  ['ru-RU', 'koi8-r', 'Имя;Доза\nИван Петров;5\n'],
  ['ru-RU', 'windows-1252', 'Name;Ort\nMüller;Köln\n'],
  ['ar-EG', 'windows-1256', 'Name;Dose\nأحمد;5\n'],
  ['ar-IL', 'windows-1255', 'דרום אפריקה;1\nסוריה;1\nבלגיה;1\n'],
  ['de-DE', 'shift_jis', 'ラトビア\n'],
  ['th-TH', 'windows-874', 'ชื่อ;ยา\nสมชาย ใจดี;5\n'],
  ['zh-CN', 'gb18030', '姓名;编号\n张伟;5\n李娜;6\n'],
  ['zh-CN', 'big5', '姓名;編號\n陳大文;5\n林小姐;6\n'],
  ['ja-JP', 'shift_jis', '商品,価格\nりんご,100\nバナナ,200\n'],
  ['ja-JP', 'euc-jp', '氏名;番号\n山田太郎;5\n鈴木;6\n'],
  ['ko-KR', 'euc-kr', '이름;번호\n김철수;5\n박영희;6\n'],
])('A short list is read as on a computer in %s: %s', (locale, characterSet, text) => {
  expect(decodeText(encode(text, characterSet), locale)).toBe(text);
});

test("Letters of Vietnam's set are one with their tones, as people type them", () => {
  // That set stores some tones as bytes of their own, hence the loose marks; "ô" and U+0301 must
  // come back as the single "ố".
  const saved = 'Tên hàng;Khô\u0301i lươ\u0323ng\nTôm su\u0301;2,5\n';
  expect(decodeText(encode(saved, 'windows-1258'))).toBe(saved.normalize('NFC'));
});

test('A set that was chosen holds for old texts, and not for the same list saved as Unicode', () => {
  const text = 'Gdańsk\n';
  expect(readText(encode(text, 'cp852'), 'de', { characterSet: 'cp852' }).text).toBe(text);
  // Strict UTF-8 is tried before the chosen set, which would show two wrong characters for "ń".
  expect(readText(new TextEncoder().encode(text), 'de', { characterSet: 'cp852' }).text).toBe(text);
});

test('A letter that was cut in two spoils none of the others', () => {
  // Without its last byte, "ü" leaves a lone C3, which the strict decoder rejects.
  const cut = (text: string) => new TextEncoder().encode(text).subarray(0, -1);
  const rest = new TextEncoder().encode(';Köln\nMüller;Łódź\n');
  // One damaged letter among seven special ones is under half, so the text still counts as UTF-8.
  expect(decodeText(Uint8Array.from([...cut('Name;Ort\nSchröder-Lü'), ...rest]))).toBe(
    'Name;Ort\nSchröder-L\ufffd;Köln\nMüller;Łódź\n',
  );
});

test('A special character far below decides', () => {
  // 220,000 plain bytes come first, more than the sample of 65,536, so it has to start at the line
  // with the first special byte.
  const text = `${'plain,line\n'.repeat(20_000)}Größe,5 €\n`;
  expect(decodeText(encode(text, 'windows-1252'))).toBe(text);
  expect(decodeText(new TextEncoder().encode(text))).toBe(text);
});

test('UTF-16 and UTF-8 with and without their marks', () => {
  const text = 'NAME,Größe\n東京,5 €\n';
  // Without a mark, the zeros beside "N" and "A" tell the byte order, so the text must begin with
  // plain letters.
  expect(decodeText(utf16(text))).toBe(text);
  expect(decodeText(utf16(`\ufeff${text}`))).toBe(text);
  // `i ^ 1` swaps the bytes of each pair, 0 with 1 and 2 with 3, which makes the text big-endian.
  expect(decodeText(utf16(`\ufeff${text}`).map((_, i, all) => all[i ^ 1]!))).toBe(text);
  expect(decodeText(new TextEncoder().encode(`\ufeff${text}`))).toBe(text);
});
