import { expect, test, vi } from 'vitest';
import { showDialog } from './dialogs';

test('a folder that answers late does not take the place of the one that the user has gone to since', async () => {
  localStorage.clear();
  let answers = () => {};
  const server = new Promise<void>((resolve) => {
    answers = resolve;
  });
  let answer = '';
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request) => {
    const { pathname, searchParams } = new URL(String(address), location.href);
    const path = searchParams.get('path') ?? '';
    if (pathname === '/desktop/answer') answer = String(request?.body);
    if (pathname === '/desktop/folders') return Response.json({ home: '/home/ann', documents: '/home/ann' });
    if (pathname === '/desktop/stat')
      return Response.json(path.includes('Badge') ? null : { kind: 'folder' });
    if (path.endsWith('/Server')) await server;
    return Response.json([{ name: 'Server', kind: 'folder', mtimeMs: 0 }]);
  });
  const options = { defaultPath: 'Badge', filters: [{ name: 'Design', extensions: ['tqc'] }] };
  const saved = showDialog({ number: 1, kind: 'save', options });
  const { shadowRoot } = document.querySelector('desktop-dialog')!;
  const find = (selector: string) => shadowRoot!.querySelector<HTMLElement>(selector);
  await expect.poll(() => find('.folder')).not.toBeNull();
  find('.folder')!.dispatchEvent(new MouseEvent('dblclick'));
  find('[title=Home]')!.click();
  await new Promise((next) => setTimeout(next));
  answers();
  // Its answer is read meanwhile.
  await new Promise((next) => setTimeout(next, 50));
  find('.main')!.click();
  await saved;
  expect(JSON.parse(answer)).toMatchObject({ filePath: '/home/ann/Badge.tqc' });
});
