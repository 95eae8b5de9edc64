import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { printEnded, printedPdfs, textsOf } from './printed';
import { startServers } from './servers';

// A colleague saves a design on another computer while this one prints it, for others and by hand.

test('A colleague corrects a design: the next label says so, whatever was done in its window', async () => {
  const { app, data, get } = await startServers({ designs: { Muesli: 'hello' } });
  const path = join(data, 'Muesli.tqc');
  const design = JSON.parse(readFileSync(path, 'utf8'));
  const [text, barcode] = design.canvasRecord.objects;
  const config = { calc_operation: 'CALC_ADD', calc_user_value: '1' };
  const variables = [
    { name: 'SIZE', value: '1 kg', config: {} },
    { name: 'NO', kind: 'CALC', value: '0001', config },
  ];
  Object.assign(design.canvasRecord, { variables, variablesCached: variables });
  design.labelConfig.fullSVG = true;
  const saveElsewhere = (words: string): void => {
    text.config.text = `${words} {SIZE} {CALC:NO}`;
    writeFileSync(path, JSON.stringify(design));
  };
  const request = async (): Promise<string> => {
    const response = await get('pdf', { design: 'Muesli', variables: "SIZE:'5 kg'" });
    if (!response.ok) return (await response.json()).error;
    const file = join(data, `${crypto.randomUUID()}.pdf`);
    writeFileSync(file, Buffer.from(await response.arrayBuffer()));
    return textsOf(file).join();
  };
  saveElsewhere('Milk');
  expect([await request(), await request()]).toEqual(['Milk 5 kg 0001', 'Milk 5 kg 0002']);

  // Its window was hidden until now.
  await (await app.home()).drop('Tavrel', [path]);
  const window = await app.design('Muesli');
  await window.click('Zoom In');
  await window.fill('Copies', '2');
  saveElsewhere('Milk, nuts');
  expect(await request()).toBe('Milk, nuts 5 kg 0003');

  // A further object is no damage, however many ask at once.
  const copy = (object: object) => JSON.parse(JSON.stringify(object).replaceAll(barcode.id, 'another'));
  const { objects, fabricRep } = design.canvasRecord;
  objects.push(copy(barcode));
  fabricRep.objects.push(copy(fabricRep.objects[1]));
  saveElsewhere('Milk, nuts, soy');
  const answers = await Promise.all(Array.from({ length: 8 }, request));
  const numbers = ['0004', '0005', '0006', '0007', '0008', '0009', '0010', '0011'];
  expect(answers.sort()).toEqual(numbers.map((number) => `Milk, nuts, soy 5 kg ${number}`));

  saveElsewhere('Nuts, soy');
  const count = (await printedPdfs(app)).length;
  await printEnded(app);
  await window.click('Print');
  const byHand = (await printedPdfs(app, count + 1)).at(-1)!;
  expect(textsOf(byHand)).toEqual(['Nuts, soy 1 kg 0012', 'Nuts, soy 1 kg 0013']);
  await window.see('This design was changed on another computer');

  writeFileSync(path, JSON.stringify(design).slice(0, 3000));
  expect(await request()).toBe(
    "Muesli.tqc was changed on another computer or by another program, and can't be read now.",
  );
  saveElsewhere('Soy');
  expect(await request()).toBe('Soy 5 kg 0014');
});
