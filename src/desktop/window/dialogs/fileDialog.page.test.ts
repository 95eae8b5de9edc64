/*
 * Drives the file dialog in a real page through showDialog, with fetch replaced by a small made-up
 * file system. Each test types or clicks inside the shadow root and then reads the path that the
 * dialog posted to /desktop/answer. The first is about the folder remembered for each kind of
 * file, the second about a folder whose listing comes late.
 */
import { expect, test, vi } from 'vitest';
import { showDialog } from './dialogs';

type Click = (selector: string, event?: string) => void;

test('a new design is saved where designs were saved last, and not beside the last picture', async () => {
  // Remembered folders of another test would change where the dialogs begin.
  localStorage.clear();
  const kinds = new Map<string, object>([
    ['/home/ann', { kind: 'folder' }],
    ['/ann/Labels', { kind: 'folder' }],
    ['/ann/Photos', { kind: 'folder' }],
    ['/ann/Photos/Bob.png', { kind: 'file' }],
    ['/ann/Photos/Eva.png', { kind: 'file' }],
  ]);
  let answer = '';
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    const { pathname, searchParams } = new URL(String(address), location.href);
    if (pathname === '/desktop/answer') answer = String(request?.body);
    if (pathname === '/desktop/folders') return Response.json({ home: '/home/ann', documents: '/home/ann' });
    // A path that isn't in the map gives null, which the dialog takes as "does not exist".
    if (pathname === '/desktop/stat') return Response.json(kinds.get(searchParams.get('path')!) ?? null);
    // Every folder is listed as empty, so the note in the list is the sign that the first folder
    // has been opened.
    return Response.json([]);
  });
  const choose = async (kind: 'open' | 'save', extension: string, typed: string) => {
    const done = showDialog({
      number: 1,
      kind,
      options: { filters: [{ name: '', extensions: [extension] }] },
    });
    const { shadowRoot } = document.querySelector('desktop-dialog')!;
    await expect.poll(() => shadowRoot!.querySelector('.note')).not.toBeNull();
    shadowRoot!.querySelector('input')!.value = typed;
    shadowRoot!.querySelector<HTMLElement>('.main')!.click();
    await done;
    return JSON.parse(answer).filePath;
  };
  expect(await choose('save', 'tqc', '/ann/Labels/Shelf')).toBe('/ann/Labels/Shelf.tqc');
  expect(await choose('open', 'png', '/ann/Photos/Bob.png')).toBe('/ann/Photos/Bob.png');
  // A bare name lands in the folder of the last .tqc file, although a .png was opened elsewhere in
  // between.
  expect(await choose('save', 'tqc', 'Bin')).toBe('/ann/Labels/Bin.tqc');
  expect(await choose('open', 'png', 'Eva.png')).toBe('/ann/Photos/Eva.png');
});

// Each case gets a function for clicking and one that lets the slow folder answer, and decides on
// their order. The double click on the folder has already happened by then.
test.each<[string, (click: Click, answer: () => void) => Promise<void>, string]>([
  [
    'that answers when the user has gone elsewhere does not take the place of that one',
    async (click, answer) => {
      click('[title=Home]');
      await new Promise((next) => setTimeout(next));
      answer();
      // Its answer is read meanwhile.
      await new Promise((next) => setTimeout(next, 50));
      click('.main');
    },
    '/home/ann/Badge.tqc',
  ],
  [
    'is where the file goes, also when that is asked for before the answer',
    async (click, answer) => {
      // Saving has to wait for the listing here: the name belongs in the folder that was entered,
      // not in the one still shown.
      click('.main');
      await new Promise((next) => setTimeout(next, 50));
      answer();
    },
    '/home/ann/Server/Badge.tqc',
  ],
  [
    'beside the home folder is reached by clicks',
    async (click, answer) => {
      answer();
      click('[title=Computer]');
      await new Promise((next) => setTimeout(next, 50));
      click('.folder', 'dblclick');
      click('.main');
    },
    '/Server/Badge.tqc',
  ],
])('a slow folder %s', async (_, act, filePath) => {
  localStorage.clear();
  let answers = () => {};
  // Stays open until a case calls answers(); from then on all slow folders answer at once.
  const server = new Promise<void>((resolve) => {
    answers = resolve;
  });
  let answer = '';
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    const { pathname, searchParams } = new URL(String(address), location.href);
    const path = searchParams.get('path') ?? '';
    if (pathname === '/desktop/answer') answer = String(request?.body);
    if (pathname === '/desktop/folders') return Response.json({ home: '/home/ann', documents: '/home/ann' });
    // Nothing called Badge exists, so no question about replacing comes up; every other path is a
    // folder.
    if (pathname === '/desktop/stat')
      return Response.json(path.includes('Badge') ? null : { kind: 'folder' });
    // Holds back only the listing. Questions about the folder itself were answered above.
    if (path.endsWith('/Server')) await server;
    return Response.json([{ name: 'Server', kind: 'folder', mtimeMs: 0 }]);
  });
  const options = { defaultPath: 'Badge', filters: [{ name: 'Design', extensions: ['tqc'] }] };
  const saved = showDialog({ number: 1, kind: 'save', options });
  const { shadowRoot } = document.querySelector('desktop-dialog')!;
  const find = (selector: string) => shadowRoot!.querySelector<HTMLElement>(selector);
  await expect.poll(() => find('.folder')).not.toBeNull();
  const click: Click = (selector, event = 'click') => find(selector)!.dispatchEvent(new MouseEvent(event));
  // The focus starts in the list, so that the check below proves that it moved.
  find('.files')!.focus();
  click('.folder', 'dblclick');
  expect(shadowRoot!.activeElement, 'the name is typed next').toBe(find('input'));
  await act(click, answers);
  await saved;
  expect(JSON.parse(answer)).toMatchObject({ filePath });
});
