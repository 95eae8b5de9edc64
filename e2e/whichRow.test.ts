import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { DataSourceRecord } from '../src/model/records';
import { text, writeDesign } from './designs';
import { textsOf } from './printed';
import { startServers } from './servers';

// Which row a number means, while people do with their lists what they do.

/** Prints rows by their numbers, as other programs ask for them. */
const printing = ({ data, get }: Awaited<ReturnType<typeof startServers>>) => {
  const path = join(data, 'answer.pdf');
  return async (design: string, rows: string): Promise<readonly string[]> => {
    const answer = await get('pdf', { design, rows });
    const content = Buffer.from(await answer.arrayBuffer());
    if (!answer.ok) return [JSON.parse(content.toString()).error];
    writeFileSync(path, content);
    return textsOf(path);
  };
};

test('Titles in Greek are no row, but for a design that has counted them from the beginning', async () => {
  const servers = await startServers({ designs: { New: 'Badge', Old: 'Badge' } });
  const { app, data } = servers;
  const list = join(data, 'patients.csv');
  writeFileSync(list, 'Όνομα;Πόλη\nAnna;Rome\nBo;Oslo\n');
  const patient = [text('{COL_A} {COL_B}', 0, 0)];
  writeDesign(join(data, 'New.tqc'), patient, { fullSVG: true }, {});
  const rows = [
    { COL_A: 'Όνομα', COL_B: 'Πόλη' },
    { COL_A: 'Anna', COL_B: 'Rome' },
  ];
  const config = { path: 'patients.csv', delimeter: ';', isDelimeterFound: true, cacheKey: 'old' };
  const dataSource = DataSourceRecord({ resource: 'filename', config });
  writeDesign(
    join(data, 'Old.tqc'),
    patient,
    { fullSVG: true },
    { dataSource, header: ['COL_A', 'COL_B'], data: rows },
  );
  const print = printing(servers);

  const home = await app.home();
  await home.see('New Label');
  const open = async (name: string) => {
    const filePath = join(data, `${name}.tqc`);
    await home.evaluate(
      async (path) =>
        void (await fetch('/rpc/openDesign', { method: 'POST', body: JSON.stringify({ filePath: path }) })),
      filePath,
    );
    return app.design(name, 'Data');
  };
  const fresh = await open('New');
  await fresh.drop('#label', [list]);
  await fresh.see('2 Rows');
  expect(await print('New', '2')).toEqual(['Bo Oslo']);
  expect(await print('Old', '2, 3')).toEqual(['Anna Rome', 'Bo Oslo']);

  // Its owner may ask for the titles.
  const old = await open('Old');
  await old.click('Generic');
  await old.see('2 Rows');
  expect(await print('Old', '2')).toEqual(['Bo Oslo']);

  // Whose line is it, when none of them says so?
  writeFileSync(list, 'Κλειώ;Μπάρι\nΔανάη;Κίελο\n');
  expect(await print('New', 'ALL')).toEqual([
    expect.stringContaining('It has none of the titles "Όνομα", "Πόλη".'),
  ]);
});
