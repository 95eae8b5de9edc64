import { readFileSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import type { Values } from '../src/lib/values';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import type { AppSavedRecord } from '../src/model/records';
import { type StartOptions, startTavrel, testFolder, until } from './helper';

/** A copy of an example in its window, at the Design tab. `change`: what is different in it. */
export const openDesign = async (
  name: string,
  change = (design: AppSavedRecord) => design,
  options: StartOptions = {},
) => {
  const folder = testFolder();
  const path = join(folder, `${name}.tqc`);
  const example = readFileSync(resolve(import.meta.dirname, `../examples/${name}.tqc`), 'utf8');
  writeFileSync(path, appSavedRecordToJSON(change(appSavedRecordFromJSON(example))));
  const app = await startTavrel({ ...options, args: [path] });
  const design = await app.design(name, 'Design');
  // What is scrolled to is there at once.
  const features = [{ name: 'prefers-reduced-motion', value: 'reduce' }];
  await design.send('Emulation.setEmulatedMedia', { features });
  const file = (): Values => JSON.parse(readFileSync(path, 'utf8'));
  const objects = (): Values[] => file().canvasRecord.objects;
  /** Saves the design. Gives the settings of an object in its file. */
  const saved = async (at: number): Promise<Values> => {
    const { ino } = statSync(path);
    await design.key('Ctrl+S');
    // A saved file takes the place of the one before.
    await until(async () => statSync(path).ino !== ino, 'Not saved');
    return objects().at(at)!.config;
  };
  return { design, file, objects, saved };
};
