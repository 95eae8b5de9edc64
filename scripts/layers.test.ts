/*
 * Checks how the files of src import each other. While the module loads, the table in
 * docs/house.md becomes a list of floors, and the sources become a map from each file to the files
 * it imports; the tests only read these two. Most tests collect the offenders and expect an empty
 * list, so a failure names them.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join, relative, resolve } from 'node:path';
import { expect, test } from 'vitest';

// docs/house.md lists the folders of src from the roof to the ground. An import points down that list.

const root = resolve(import.meta.dirname, '..');
const src = join(root, 'src');
const house = readFileSync(join(root, 'docs/house.md'), 'utf8');
/**
 * A table row whose first cell is in backticks is one floor, and the cell may name several
 * folders: "`a`, `b`" gives ['a', 'b']. The place in the list is the floor's number, with 0 at the
 * top.
 */
const floors = [...house.matchAll(/^\| (`[^|]*`) \|/gm)].map(([, cell]) =>
  [...cell!.matchAll(/`([^`]+)`/g)].map(([, folder]) => folder!),
);

/**
 * Gives -1 for a file in no listed folder. The slash keeps a folder `lib` from claiming
 * `library/x.ts`.
 */
const floorOf = (file: string): number =>
  floors.findIndex((folders) => folders.some((folder) => file.startsWith(`${folder}/`)));

const files = readdirSync(src, { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file));

const known = new Set(files);
const importsOf = new Map(
  files.map((file) => {
    const text = readFileSync(join(src, file), 'utf8');
    // Takes relative paths in single quotes, from static, dynamic and type imports alike, without
    // a query such as "?raw".
    const imports = [...text.matchAll(/(?:from|import)\s*\(?\s*'(\.[^'?]+)/g)].flatMap(([, path]) => {
      const target = relative(src, resolve(src, dirname(file), path!)).replaceAll('\\', '/');
      // './menu' is tried as menu.ts, then menu.tsx, then as written. What matches no known file
      // becomes an empty list, which flatMap drops.
      return [`${target}.ts`, `${target}.tsx`, target].find((name) => known.has(name)) ?? [];
    });
    return [file, imports] as const;
  }),
);

test('every folder has its floor in docs/house.md', () => {
  expect(files.filter((file) => floorOf(file) < 0)).toEqual([]);
});

test('no two files of a folder have the same name but for its capitals, which Windows and macOS do not tell apart', () => {
  const names = files.map((file) => file.replace(/\.tsx?$/, '').toLowerCase());
  // `indexOf` finds the first file of a name, so each later one is reported.
  expect(files.filter((_, i) => names.indexOf(names[i]!) !== i)).toEqual([]);
});

test('no file imports from a floor above its own', () => {
  const upwards = [...importsOf].flatMap(([file, imports]) =>
    imports
      .filter((target) => floorOf(target) < floorOf(file))
      .map((target) => `${file} imports ${target}, which stands above it`),
  );
  expect(upwards).toEqual([]);
});

test('Home starts without the canvas library', () => {
  const ways = new Map([['shell/window/homeWindow.tsx', '']]);
  const canvasUsers: string[] = [];
  // A Map also visits entries that are added during its loop, which makes this a search outwards
  // from Home. Each value is the way that led to the file, for the message.
  for (const [file, way] of ways) {
    const text = readFileSync(join(src, file), 'utf8');
    const here = `${way}${file}`;
    if (/^import (?!type).*'fabric'/m.test(text)) canvasUsers.push(here);
    for (const target of importsOf.get(file)!)
      if (!ways.has(target) && isLoadedWith(text, target)) ways.set(target, `${here} → `);
  }
  expect(canvasUsers).toEqual([]);
});

/** Types are gone at run time, and what is imported within the code comes later. */
const isLoadedWith = (text: string, target: string): boolean =>
  [...text.matchAll(/^(?:import|export) (?!type\b)(?:[^;]*? from )?'([^']+)'/gm)].some(
    ([, path]) => basename(path!) === basename(target).replace(/\.tsx?$/, ''),
  );

test('no files import each other in a circle', () => {
  const done = new Set<string>();
  const circles: string[] = [];
  const visit = (file: string, way: readonly string[]): void => {
    // `way` holds the files from the start down to here. Meeting one again closes a circle: after
    // a, b, c, a second b is reported as "b → c → b".
    if (way.includes(file)) circles.push([...way.slice(way.indexOf(file)), file].join(' → '));
    if (done.has(file) || way.includes(file)) return;
    for (const target of importsOf.get(file)!) visit(target, [...way, file]);
    // Marked only after its imports are walked, so that a file reached again by another way is not
    // walked twice.
    done.add(file);
  };
  for (const file of files) visit(file, []);
  expect(circles).toEqual([]);
});
