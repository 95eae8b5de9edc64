/*
 * Builds files in memory, as text, bytes or workbooks written by the library, and compares the
 * rows that come out with what a person sees in the file. The helper `read` takes each one through
 * the whole path: records are read, columns get their names, and the rows are packed and unpacked
 * again. Its header and configuration can be handed to a second `read`, which is how the tests
 * imitate a later import for the same design. Some workbooks are changed in their bytes or XML
 * afterwards, to get forms that the library doesn't write by itself.
 */
import { randomBytes } from 'node:crypto';
import { type BookType, utils, type WorkSheet, write } from '@e965/xlsx';
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import type { Values } from '../../lib/values';
import { readingOptions } from '../readingOptions';
import { readRecords } from './files';
import { packRecords, unpackRows } from './packed';
import { tableOf } from './rows';

// What stands in a file is what the labels print.

const read = async (
  name: string,
  content: string | Uint8Array,
  options: Values = {},
  known?: readonly string[],
) => {
  // Text goes in as UTF-8. A test that needs another character set has to pass the bytes
  // themselves.
  const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content;
  const { records, config } = await readRecords(name, bytes, options, known);
  // The titles of an earlier import come in through the options, while `known` holds the column
  // names that it gave. Both are needed for a column to keep its name when its title is no name.
  const table = tableOf(records, { ...config, columnTitles: options.columnTitles }, known);
  // Packing yields the records in portions, each unpacked with the same header, and `flatMap`
  // joins them again. A value that packing lost or changed would fail the tests here.
  const data = [...packRecords(table.records)].flatMap((packed) => unpackRows(table.header, packed));
  // The titles go into the configuration so that a test can pass it on as the options of its next
  // `read`.
  return { header: table.header, data, config: { ...config, columnTitles: table.titles } };
};

test.each<[string, string, Values, readonly string[], readonly Values[]]>([
  [
    'titles below a heading',
    'Stock list\n\n\nName,City,Zip\nAnn,Köln,01067',
    {},
    ['NAME', 'CITY', 'ZIP'],
    [{ NAME: 'Ann', CITY: 'Köln', ZIP: '01067' }],
  ],
  [
    'a title that is missing',
    'Name,,Zip\nAnn,Paris,Lyon\nBo,Rome,Bari',
    {},
    ['NAME', 'COL_B', 'ZIP'],
    [
      { NAME: 'Ann', COL_B: 'Paris', ZIP: 'Lyon' },
      { NAME: 'Bo', COL_B: 'Rome', ZIP: 'Bari' },
    ],
  ],
  [
    'a heading of several fields',
    'Report,Orders,2027\nNo,Name,Street,City\n1,Ann,Main St,Köln',
    {},
    ['NO', 'NAME', 'STREET', 'CITY'],
    [{ NO: '1', NAME: 'Ann', STREET: 'Main St', CITY: 'Köln' }],
  ],
  [
    'a heading that names what follows it',
    'Report:,Stock\nName,City,Country\nAnn,Paris,France',
    {},
    ['NAME', 'CITY', 'COUNTRY'],
    [{ NAME: 'Ann', CITY: 'Paris', COUNTRY: 'France' }],
  ],
  [
    'a row that is longer than the titles',
    'Name,City\nAnn,Paris,Gift',
    {},
    ['NAME', 'CITY'],
    [{ NAME: 'Ann', CITY: 'Paris', field3: 'Gift' }],
  ],
  [
    'titles in Japanese, and a row with plain letters',
    '氏名,郵便番号,住所1,住所2\n田中,100-0001,東京,\n山本,100-0002,東京,ABCビル 5F\n',
    {},
    ['COL_A', 'COL_B', 'COL_C', 'COL_D'],
    [
      { COL_A: '田中', COL_D: '' },
      { COL_A: '山本', COL_D: 'ABCビル 5F' },
    ],
  ],
  [
    'a second title that would have the same name',
    'Preis,Preis ($)\n5,6',
    {},
    ['PREIS', 'COL_B'],
    [{ PREIS: '5', COL_B: '6' }],
  ],
  ...(
    [
      ['Russian', 'Артикул,Цена'],
      ['Greek', 'Όνομα,ΑΜΚΑ'],
      ['Arabic', 'الاسم,السعر'],
      ['Hindi', 'नाम,मूल्य'],
      ['Thai', 'ชื่อ,ราคา'],
      ['Russian, below a heading', 'ACME Ltd,\n,\nАртикул,Цена'],
    ] as const
  ).map(
    ([language, titles]) =>
      [
        `titles in ${language}`,
        `${titles}\nBolt,low\nNut,high`,
        {},
        ['COL_A', 'COL_B'],
        [
          { COL_A: 'Bolt', COL_B: 'low' },
          { COL_A: 'Nut', COL_B: 'high' },
        ],
      ] as [string, string, Values, string[], Values[]],
  ),
  [
    'the same for a design that has the titles as its first row',
    'Артикул,Цена\nBolt,low',
    { titlesInAllLetters: false },
    ['COL_A', 'COL_B'],
    [
      { COL_A: 'Артикул', COL_B: 'Цена' },
      { COL_A: 'Bolt', COL_B: 'low' },
    ],
  ],
  [
    'people without titles',
    'Άννα,Αθήνα,1960\nΝίκος,Πάτρα,-',
    {},
    ['COL_A', 'COL_B', 'COL_C'],
    [
      { COL_A: 'Άννα', COL_B: 'Αθήνα', COL_C: '1960' },
      { COL_A: 'Νίκος', COL_B: 'Πάτρα', COL_C: '-' },
    ],
  ],
  [
    'titles close below a heading, above numbers',
    'ACME Ltd,\nΌνομα,ΑΜΚΑ\nΆννα,123\nΝίκος,555',
    {},
    ['COL_A', 'COL_B'],
    [
      { COL_A: 'Άννα', COL_B: '123' },
      { COL_A: 'Νίκος', COL_B: '555' },
    ],
  ],
  [
    'a line of units below the titles',
    'Cheese,Weight,Price\n,kg,€\nBrie,1.2,5\nFeta,0.5,3',
    {},
    ['CHEESE', 'WEIGHT', 'PRICE'],
    [
      { CHEESE: 'Brie', WEIGHT: '1.2', PRICE: '5' },
      { CHEESE: 'Feta', WEIGHT: '0.5', PRICE: '3' },
    ],
  ],
  [
    'other units than before',
    'Cheese,Weight\n,lb\nBrie,1.2\nFeta,0.5',
    { unitsLine: ['', 'kg'] },
    ['CHEESE', 'WEIGHT'],
    [
      { CHEESE: 'Brie', WEIGHT: '1.2' },
      { CHEESE: 'Feta', WEIGHT: '0.5' },
    ],
  ],
  [
    'the same for a design that has it as its first row',
    'Cheese,Weight\n,kg\nBrie,1.2\nFeta,0.5',
    { unitsLine: [] },
    ['CHEESE', 'WEIGHT'],
    [
      { CHEESE: '', WEIGHT: 'kg' },
      { CHEESE: 'Brie', WEIGHT: '1.2' },
      { CHEESE: 'Feta', WEIGHT: '0.5' },
    ],
  ],
  [
    'a size that is a word',
    'Shirt,Size\nPolo,XL\nTee,38\nTop,40',
    {},
    ['SHIRT', 'SIZE'],
    [
      { SHIRT: 'Polo', SIZE: 'XL' },
      { SHIRT: 'Tee', SIZE: '38' },
      { SHIRT: 'Top', SIZE: '40' },
    ],
  ],
  [
    'no titles at all',
    '2024,2025\n1,2',
    {},
    ['COL_A', 'COL_B'],
    [
      { COL_A: '2024', COL_B: '2025' },
      { COL_A: '1', COL_B: '2' },
    ],
  ],
  [
    'generic names',
    '"a\nb",c\n1,2',
    { ignoreHeader: true },
    ['COL_A', 'COL_B'],
    [
      { COL_A: 'a\nb', COL_B: 'c' },
      { COL_A: '1', COL_B: '2' },
    ],
  ],
  [
    'a line break in a title',
    'Name,"Zip\ncode"\r\nAnn,1\r\n',
    {},
    ['NAME', 'ZIPCODE'],
    [{ NAME: 'Ann', ZIPCODE: '1' }],
  ],
  ['titles alone', 'Name,City', {}, ['NAME', 'CITY'], []],
  ['a header past the end', 'a,b\nc,d\n', { headerRow: 5 }, [], []],
  [
    'a chosen header',
    'x,y,z\nName,Zip\nAnn,1',
    { headerRow: 1 },
    ['NAME', 'ZIP'],
    [{ NAME: 'Ann', ZIP: '1' }],
  ],
  [
    'equal titles',
    'Name,Price,Price\nAnn,1,2',
    {},
    ['NAME', 'COL_B', 'PRICE'],
    [{ NAME: 'Ann', COL_B: '1', PRICE: '2' }],
  ],
  [
    'short, long and empty rows',
    'A,B\n1\n,\n\n1,2,3\n',
    {},
    ['A', 'B'],
    [{ A: '1' }, { A: '1', B: '2', field3: '3' }],
  ],
  ['zeros kept for spreadsheets', 'A,B\n="007","=""008"""', {}, ['A', 'B'], [{ A: '007', B: '008' }]],
  ['tabs', 'A\tB\n1,5\t2', {}, ['A', 'B'], [{ A: '1,5', B: '2' }]],
  [
    'tabs, Windows line ends and an address of two lines',
    'A\tB\r\n"1,5\r\nLeft"\t2\r\n',
    {},
    ['A', 'B'],
    [{ A: '1,5\nLeft', B: '2' }],
  ],
  ['a heading with a tab', 'List\t5/1\nA,B\n1,2', {}, ['A', 'B'], [{ A: '1', B: '2' }]],
  ['a comma in a title', 'A, B;C;D\r\n1,5;2;3', {}, ['A_B', 'C', 'D'], [{ A_B: '1,5', C: '2', D: '3' }]],
  [
    'a heading above semicolons',
    'Orders of 1 January\r\n\r\nName;City\r\nAnn;Köln\r\n',
    {},
    ['NAME', 'CITY'],
    [{ NAME: 'Ann', CITY: 'Köln' }],
  ],
  [
    'semicolons and a first title of two lines',
    '"Article\nnumber";City\n7;Köln',
    {},
    ['ARTICLENUMBER', 'CITY'],
    [{ ARTICLENUMBER: '7', CITY: 'Köln' }],
  ],
  [
    'one column with semicolons in its texts',
    'Allergens\n\nMilk; Egg\nNuts; Soy',
    {},
    ['ALLERGENS'],
    [{ ALLERGENS: 'Milk; Egg' }, { ALLERGENS: 'Nuts; Soy' }],
  ],
  ['semicolons', 'A;B\n1,5;2', { delimeter: ';' }, ['A', 'B'], [{ A: '1,5', B: '2' }]],
  [
    'quotes',
    'A,B\n "5"" nail" ,6" nail\n"Say "hi" now",x\n"open,y',
    {},
    ['A', 'B'],
    [
      { A: '5" nail', B: '6" nail' },
      { A: 'Say "hi" now', B: 'x' },
      { A: '"open', B: 'y' },
    ],
  ],
  ['lines of an old Mac', 'A,B\r1,2\r', {}, ['A', 'B'], [{ A: '1', B: '2' }]],
])('CSV: %s', async (_, content, options, header, data) => {
  // The header and the number of rows must agree exactly, but a row may have more fields than the
  // case lists. The Japanese case uses this and names only the first and last of its four columns.
  expect(await read('list.csv', content, options)).toMatchObject({ header, data });
});

/**
 * The table is the second of two sheets, so a test has to ask for it with an `importIndex`.
 * `change` gets the finished sheet before it is written.
 */
const workbook = (bookType: BookType, change: (sheet: WorkSheet) => void = () => {}): Uint8Array => {
  // The dates are made and written in UTC. In local time, a computer west of Greenwich could put
  // 31 January on the day before.
  const sheet = utils.aoa_to_sheet(
    [
      ['Article', 'EAN', 'Zip', 'Date', 'Price', 'Note'],
      ['Öl', 4006381333931, '01067', new Date(Date.UTC(2027, 0, 31)), 3, 'two\nlines'],
      ['Käse', 1234567890123, '00042', new Date(Date.UTC(2026, 11, 1)), 0.1 + 0.2, ''],
    ],
    { UTC: true, dateNF: 'dd/mm/yyyy' },
  );
  // The cell holds the number 3, and only its format makes "3.00 €" of it.
  sheet.E2.z = '0.00 "€"';
  // A formula with its stored result takes the place of 0.1 + 0.2. The result agrees with the
  // formula, as E2 is 3 and 3 + 2 is 5.
  sheet.E3 = { t: 'n', v: 5, f: 'E2+2' };
  change(sheet);
  const book = utils.book_new();
  utils.book_append_sheet(book, utils.aoa_to_sheet([['Other'], ['x']]), 'First');
  utils.book_append_sheet(book, sheet, 'Second');
  return new Uint8Array(write(book, { type: 'array', bookType, compression: true }));
};

test.each<BookType>(['xlsx', 'xlsm', 'xls'])('%s: cells as the spreadsheet shows them', async (type) => {
  // The extension is in capitals, and index 7 lies past the two sheets. The configuration checked
  // below must come back with 1, the index of the last sheet.
  const { data, config } = await read(`Stock.${type.toUpperCase()}`, workbook(type), { importIndex: 7 });
  expect(data).toEqual([
    {
      ARTICLE: 'Öl',
      EAN: '4006381333931',
      ZIP: '01067',
      DATE: '31/01/2027',
      PRICE: '3.00 €',
      NOTE: 'two\nlines',
    },
    { ARTICLE: 'Käse', EAN: '1234567890123', ZIP: '00042', DATE: '01/12/2026', PRICE: '5', NOTE: '' },
  ]);
  // The index is the one that was used, not the 7 that was asked for.
  expect(config).toMatchObject({ importIndex: 1, indexNames: ['First', 'Second'], ignoreHeader: false });
});

test('A file that is read again has its titles where they were, whatever its rows hold now', async () => {
  // The only row has nothing in the middle and a number below Zip, which sets it apart from the
  // titles.
  const { header } = await read('list.csv', 'Name,,Zip\nAnn,,1');
  // Now the row consists of words, just like the titles. The header of the first import is passed
  // along to settle which line has them.
  const later = await read('list.csv', 'Name,,Zip\nAnn,Paris,Lyon', {}, header);
  expect(later.data).toEqual([{ NAME: 'Ann', COL_B: 'Paris', ZIP: 'Lyon' }]);
});

test('A Polish list keeps its letters on another computer when one word is left', async () => {
  // With `latin1` each character becomes the one byte of its code. The bytes b3, bf and f1 are ł,
  // ż and ń in the Central European set of Windows, but ³, ¿ and ñ in the Western one.
  const { config } = await read('list.csv', Buffer.from('Ser\nbia\xb3y\n\xbfytni\nGda\xf1sk', 'latin1'));
  // The single byte f1 would also make a plausible "Gdañsk". The options made from the first
  // configuration carry over which set the longer list was found to have.
  const { data } = await read('list.csv', Buffer.from('Ser\nGda\xf1sk', 'latin1'), readingOptions(config));
  expect(data).toEqual([{ SER: 'Gdańsk' }]);
});

test('A list with semicolons is known by its titles, unless the design has it as one column', async () => {
  const list = 'Name;Preis\nKäse;12,90\n';
  const { data, config } = await read('list.csv', list);
  // The comma in 12,90 must not split the price, and the separator that was found goes into the
  // configuration.
  expect([data, config.delimeter]).toEqual([[{ NAME: 'Käse', PREIS: '12,90' }], ';']);
  // The next file for the design may come from another program.
  const { data: next } = await read('list.csv', 'Name,Preis\nBrot,3', config, ['NAME', 'PREIS']);
  // The configuration still says semicolon, yet the file is split at its commas, which give the
  // two columns that the design knows.
  expect(next).toEqual([{ NAME: 'Brot', PREIS: '3' }]);
  // A comma that was chosen holds even though the line has none: the whole line is one title, and
  // its semicolon becomes an underscore.
  expect((await read('list.csv', list, { delimeter: ',' })).header).toEqual(['NAME_PREIS']);
  // The known column name alone has the same effect, without a separator in the options.
  expect((await read('list.csv', list, {}, ['NAME_PREIS'])).header).toEqual(['NAME_PREIS']);
  // A list of one column may get a second one.
  expect((await read('list.csv', list, {}, ['NAME'])).header).toEqual(['NAME', 'PREIS']);
  // A semicolon between quotes belongs to the title and doesn't speak for semicolons as
  // separators.
  expect((await read('list.csv', 'Name,"a;b"\nx,y')).header).toEqual(['NAME', 'A_B']);
});

test.each([
  ['a column before them', '№,姓名,城市,ID\n9,王五,台中,3', { COL_A: '王五', COL_B: '台中', ID: '3' }],
  ['their columns in another order', 'ID,城市,姓名\n3,台中,王五', { COL_A: '王五', COL_B: '台中', ID: '3' }],
  ['another title', '客户,城市,ID\n王五,台中,3', { COL_A: '王五', COL_B: '台中', ID: '3' }],
])('Titles that are no names keep their letters with %s', async (_, later, row) => {
  // Titles without Latin letters are named after the place of their column, A and B here, while ID
  // keeps its own name in the third.
  const { header, config } = await read('list.csv', '姓名,城市,ID\n張三,台北,1');
  expect(header).toEqual(['COL_A', 'COL_B', 'ID']);
  // The names follow the titles, not the places: with a column put before them, 姓名 stands second
  // and is still COL_A. The new column has a name of its own, which `toMatchObject` lets pass.
  expect((await read('list.csv', later, config, header)).data).toMatchObject([row]);
});

test.each(['备注,备注,ID\n1,2,3', 'Note,Note,Note\n1,2,3'])(
  'Equal titles keep their names: %s',
  async (list) => {
    const { header, config } = await read('list.csv', list);
    // What counts is that the second import agrees with the first. Which names equal titles get is
    // left to the case of equal titles above.
    expect((await read('list.csv', list, config, header)).header).toEqual(header);
  },
);

test('The chosen sheet is found again by its name; when it is gone, no other one takes its place', async () => {
  const workbook = (...names: readonly string[]): Uint8Array => {
    // Each sheet has its own name as its only value, so the city that is read tells which sheet
    // was taken.
    const Sheets = Object.fromEntries(names.map((name) => [name, utils.aoa_to_sheet([['City'], [name]])]));
    return write({ SheetNames: [...names], Sheets }, { type: 'array', bookType: 'xlsx' });
  };
  // Index 1 is June, and the configuration of this import is used for all the later ones.
  const { config } = await read('a.xlsx', new Uint8Array(workbook('May', 'June')), { importIndex: 1 });
  const cityIn = async (...names: readonly string[]) =>
    (await read('a.xlsx', new Uint8Array(workbook(...names)), config)).data[0]!.CITY;
  // June has moved to index 2. Going by the index would give May.
  expect(await cityIn('New', 'May', 'June')).toBe('June');
  // As many sheets as before, May where it was, and one unknown name in the place of June: this
  // passes as June renamed.
  expect(await cityIn('May', 'Renamed')).toBe('Renamed');
  // Again two sheets, but May now stands in the place of June. Taking either would print the wrong
  // rows without a word, so the import has to fail.
  await expect(cityIn('New', 'May')).rejects.toThrow(
    'ERROR_SHOW_IMPORT_FILE_DIALOG The workbook has no sheet "June" any more',
  );
  // Which of them is it?
  await expect(cityIn('Rome', 'Oslo', 'Bonn')).rejects.toThrow('no sheet "June" any more');
  // A workbook with a single sheet leaves nothing to confuse, so its name doesn't matter.
  expect(await cityIn('Only')).toBe('Only');
});

test('Hidden rows and columns stay out, and a sheet that claims a million columns is read at once', async () => {
  const bytes = workbook('xlsx', (sheet) => {
    // The second column is EAN, which must be missing from the header as well as from the rows.
    sheet['!cols'] = [{}, { hidden: true }];
    // The first entry is the line of titles, so the hidden row is that of Öl.
    sheet['!rows'] = [{}, { hidden: true }];
    // XFD is column 16,384, the last one of an xlsx sheet, while the cells end at column F. Going
    // through the whole range would be slow and would add thousands of empty columns.
    sheet['!ref'] = 'A1:XFD3';
  });
  const { header, data } = await read('a.xlsx', bytes, { importIndex: 1 });
  expect(header).toEqual(['ARTICLE', 'ZIP', 'DATE', 'PRICE', 'NOTE']);
  expect(data.map(({ ARTICLE }) => ARTICLE)).toEqual(['Käse']);
});

test.each<BookType>(['xlsx', 'xlsb'])('%s: a merged cell stands beside each of its rows', async (type) => {
  const sheet = utils.aoa_to_sheet([
    ['Stock list'],
    ['Group', 'Article', 'Lot'],
    ['Cheese', 'Gouda', 1],
    [null, 'Brie', 2],
    [null, null, null],
    [null, 'Feta', null],
    ['Bread', 'Rye', 3],
    [null, 'Spelt', 4],
  ]);
  // The heading is merged across, the others downwards: Cheese covers rows 3 to 6, lot 2 rows 4 to
  // 6, and Bread rows 7 and 8.
  sheet['!merges'] = ['A1:C1', 'A3:A6', 'C4:C6', 'A7:A8'].map((range) => utils.decode_range(range));
  sheet['!rows'] = [];
  // Index 6 is row 7, which holds the value of the merged cell with Bread. Spelt below it must get
  // the group although the row with the text is hidden.
  sheet['!rows'][6] = { hidden: true };
  const book = write({ SheetNames: ['A'], Sheets: { A: sheet } }, { type: 'array', bookType: type });
  const { data } = await read(`a.${type}`, new Uint8Array(book));
  // Row 5 has no cell of its own, only the share of two merged ones, and doesn't become a record.
  expect(data.map(({ GROUP, ARTICLE, LOT }) => [GROUP, ARTICLE, LOT])).toEqual([
    ['Cheese', 'Gouda', '1'],
    ['Cheese', 'Brie', '2'],
    ['Cheese', 'Feta', '2'],
    ['Bread', 'Spelt', '4'],
  ]);
});

const changedSheet = (change: (xml: string) => string): Uint8Array => {
  // An xlsx file is a zip of XML parts, so one part can be changed and the rest packed again as it
  // was.
  const parts = unzipSync(workbook('xlsx'));
  // The part of the second sheet, which the tests then read with index 1.
  const name = 'xl/worksheets/sheet2.xml';
  return zipSync({ ...parts, [name]: strToU8(change(strFromU8(parts[name]!))) });
};

test('A workbook with small letters in its references and no dimension is read like any other', async () => {
  // References such as "B2" become "b2". The pattern wants letters before the digits and so leaves
  // the plain numbers of the rows alone.
  const bytes = changedSheet((xml) =>
    xml
      .replace(/ r="([A-Z]+\d+)"/g, (_, reference) => ` r="${reference.toLowerCase()}"`)
      .replace(/<dimension[^>]*>/, ''),
  );
  // The header, the rows and the configuration are all compared with those of the unchanged
  // workbook.
  expect(await read('a.xlsx', bytes, { importIndex: 1 })).toEqual(
    await read('a.xlsx', workbook('xlsx'), { importIndex: 1 }),
  );
});

test.each([
  [1252, 'Zo\xeb \x96 5 \x80', 'Zoë – 5 €'],
  [1251, '\xc8\xe2\xe0\xed 3', 'Иван 3'],
])('A workbook of the form before 1997 has its texts in code page %i', async (codePage, written, shown) => {
  // The placeholder is as long as the text that replaces it, so the bytes can be overwritten
  // without moving anything behind them.
  const place = 'X'.repeat(written.length);
  const book = { SheetNames: ['A'], Sheets: { A: utils.aoa_to_sheet([['Name'], [place]]) } };
  const bytes = Buffer.from(write(book, { type: 'buffer', bookType: 'biff5' }));
  // Written as `latin1`, each character is one byte: \x80 lands in the file as 80, which is the
  // euro sign in code page 1252.
  bytes.write(written, bytes.indexOf(place), 'latin1');
  // The record of the code page starts with its type and its length, two bytes each. The number
  // itself follows them, hence the 4.
  bytes.writeUInt16LE(codePage, bytes.indexOf(Buffer.from([0x42, 0, 2, 0])) + 4);
  expect((await read('a.xls', new Uint8Array(bytes))).data).toEqual([{ NAME: shown }]);
});

test('Dates that are written out, and texts as they stand', async () => {
  // The type "d" marks a cell whose value is a date written out as text, not a serial number.
  const cell = (reference: string, value: string) => `<c r="${reference}2" t="d"><v>${value}</v></c>`;
  // D2 keeps its style, and with it the format dd/mm/yyyy. B2 and C2 are replaced without one, to
  // show what a date looks like when no format is given.
  const bytes = changedSheet((xml) =>
    xml
      .replace(/<c r="A2".*?<\/c>/, '<c r="A2" t="inlineStr"><is><t><![CDATA[A & B <1>]]></t></is></c>')
      .replace(/<c r="B2".*?<\/c>/, cell('B', '2027-01-31'))
      .replace(/<c r="C2".*?<\/c>/, cell('C', '2027-01-31T09:30:00'))
      .replace(/<c r="D2"( s="\d+").*?<\/c>/, '<c r="D2"$1 t="d"><v>2027-01-31T00:00:00.000Z</v></c>'),
  );
  // Without a format the month comes first, and a time is shown only where the cell has one. The Z
  // in D2 must not move the date to another day.
  expect((await read('a.xlsx', bytes, { importIndex: 1 })).data[0]).toMatchObject({
    ARTICLE: 'A & B <1>',
    EAN: '1/31/2027',
    ZIP: '1/31/2027 9:30',
    DATE: '31/01/2027',
  });
});

test('A formula that was never calculated shows so, and one without a text is empty', async () => {
  const priceWith = async (type: string) => {
    // The stored 5 is dropped, which leaves an empty value behind the formula. The type goes in
    // front of the bracket, where it becomes an attribute of the cell.
    const bytes = changedSheet((xml) => xml.replace(/(><f>E2\+2<\/f><v>)5/, `${type}$1`));
    return (await read('a.xlsx', bytes, { importIndex: 1 })).data[1]!.PRICE;
  };
  // Without a type the cell counts as a number, and an empty number can't be a result.
  expect(await priceWith('')).toBe('#N/A');
  expect(await priceWith(' t="str"')).toBe('');
});

test('What is no workbook, or unpacks to gigabytes, is refused with the reason', async () => {
  // Random bytes hardly shrink, so the archive really holds about as much as it unpacks to.
  const bomb = zipSync({ 'xl/worksheets/sheet1.xml': randomBytes(600_000) });
  // The directory at the end tells the size of each part.
  const entry = Buffer.from(bomb).indexOf('PK\x01\x02');
  // The unpacked size stands 24 bytes into the entry, lowest byte first. The archive now claims
  // 300 MB for a part of 600 kB, so the claim alone has to be enough for the refusal.
  new DataView(bomb.buffer).setUint32(entry + 24, 300_000_000, true);
  await expect(read('a.xlsx', bomb)).rejects.toThrow(
    /^ERROR_SHOW_IMPORT_FILE_DIALOG .+Details: It holds too much/,
  );
  // The directory of a zip stands at its end. The cut takes it away, while the first bytes still
  // look like a workbook.
  const half = workbook('xlsx').subarray(0, 3000);
  await expect(read('a.xlsx', half)).rejects.toThrow(/^ERROR_SHOW_IMPORT_FILE_DIALOG .+XLSX file/);
});

test('A line of more columns than spreadsheets have is refused, also below the titles', async () => {
  // 20,000 commas make 20,001 fields, well above the limit of 16,384.
  const long = 'a,'.repeat(20_000);
  // The second text has one column in its first lines and the long one last, so a check of the
  // titles alone would miss it.
  for (const text of [long, `Name\nAnn\n${long}`])
    await expect(read('a.csv', text)).rejects.toThrow('A line has more than 16,384 columns.');
});

test('Texts and web pages under the name of a workbook show what they say', async () => {
  // The price has a comma and must stay in one piece, and the zip code must keep its zero, which a
  // spreadsheet would drop from a number.
  const { data } = await read('export.xls', 'Name;Preis;Zip\nÖl;1,50;01067\n');
  expect(data).toEqual([{ NAME: 'Öl', PREIS: '1,50', ZIP: '01067' }]);
  // Characters are written by number and by name. 128 is a special case: web pages read it as the
  // euro sign, as in the Western set of Windows.
  const page = `<html><table><tr><th>Ort</th><th>Preis</th></tr>
    <tr><td>K&#246;ln &amp; B&uuml;hl &lt;7&gt;</td><td>&euro; 1.234,50 &#128;</td></tr></table></html>`;
  // The escaped brackets around 7 are text and not a tag, and 1.234,50 stays as it is written
  // instead of becoming a number.
  expect((await read('export.xls', page)).data).toEqual([{ ORT: 'Köln & Bühl <7>', PREIS: '€ 1.234,50 €' }]);
});

test('Contact cards of every version become rows', async () => {
  const cards = `BEGIN:VCARD
VERSION:3.0
N:Müller;Ann;;Dr.;
FN:Dr. Ann Müller
item1.TEL;TYPE=CELL,pref:+49 170 1
TEL;TYPE=HOME:+49 30 2
ADR;TYPE=WORK:;;Main St 1\\, rear;Köln;;50667;Germany
ADR;TYPE=WORK:;Flat 3;Side St 2;Bonn;;53111;Germany
NOTE:first line\\nsecond
 , which goes on
X-ABLABEL:x
END:VCARD
BEGIN:VCARD
VERSION:2.1
N;CHARSET=UTF-8;ENCODING=QUOTED-PRINTABLE:M=C3=BCnch;B=
o
TEL;HOME:5
END:VCARD
`;
  // Cards end their lines with a carriage return and a line feed. The doubled backslashes above
  // reach the file as single ones, which escape a comma and a line break.
  const { data } = await read('contacts.VCF', cards.replaceAll('\n', '\r\n'));
  // The number counts as a mobile one despite the "item1." before its name and the "pref" behind
  // its type. The note goes on in a line that starts with a space, and that space is not part of
  // the text.
  expect(data[0]).toMatchObject({
    NAME_LAST: 'Müller',
    NAME_PREFIX: 'Dr.',
    FULL_NAME: 'Dr. Ann Müller',
    PHONE_CELL: '+49 170 1',
    PHONE_HOME: '+49 30 2',
    ADDRESS_WORK_STREET: 'Main St 1, rear',
    ADDRESS_WORK_CITY: 'Köln',
    NOTE: 'first line\nsecond, which goes on',
  });
  // Only the second work address has a flat. Its absence shows that the first address is kept
  // whole and isn't filled up from the second.
  expect(data[0]).not.toHaveProperty('ADDRESS_WORK_EXTENDED');
  // C3 and BC together are ü in UTF-8, and the equals sign at the end of a line joins "B" and "o".
  // The second card has no note, but the column exists because of the first, so it is empty.
  expect(data[1]).toMatchObject({ NAME_LAST: 'Münch', NAME_FIRST: 'Bo', PHONE_HOME: '5', NOTE: '' });
});
