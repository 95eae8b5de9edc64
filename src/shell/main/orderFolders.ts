import { randomUUID } from 'node:crypto';
import { access } from 'node:fs/promises';
import { join } from 'node:path';
import { reach } from '../../desktop/main/reach';
import { thisComputer } from '../../desktop/main/replaceFile';
import { baseName, isAbsolute, stemOf } from '../../lib/paths';
import { handle } from '../../messages/main/registry';
import { SHARED_ORDERS } from '../../model/orders';
import type { AppWindow } from './appWindow';
import type { MainContext } from './mainContext';
import { inFolder, noLine } from './orders';
import { changeOrdersFile, type KnownOrders, type OrderLine } from './ordersFile';

// A batch folder belongs to one design, on all computers that have it open. A copy of it would print every order again.

/** Earlier versions keep a line as long as there is a file of its name. */
const FOLDER = `${SHARED_ORDERS}/`;

export const registerOrderFolders = (context: MainContext): void => {
  const { windowManager } = context;
  const designOf = ({ file, name }: AppWindow): string => file ?? name;

  /** Whether the line is of another design that is still there. */
  const isOfOther = async ({ by, file }: OrderLine, design: string): Promise<boolean> => {
    if (by !== thisComputer) return baseName(file).normalize() !== baseName(design).normalize();
    if (file === design) return false;
    if (windowManager.all().some((window) => designOf(window) === file)) return true;
    return isAbsolute(file) && (await isThere(file));
  };

  /** The line of the other design that has the folder; null when it belongs to this one from now on. */
  const take = (folder: string, design: string, from?: string): Promise<OrderLine | null> =>
    change(folder, async (known) => {
      const last = known.get(FOLDER);
      const isTakenOver = last?.id === from;
      if (last && !isTakenOver && (await isOfOther(last, design))) return { answer: last };
      if (last && !isTakenOver && (last.file === design || last.by !== thisComputer)) return { answer: null };
      const line = { ...noLine, id: randomUUID(), after: last?.id ?? null, order: FOLDER, file: design };
      return { lines: [{ ...line, state: 'kept', by: thisComputer, changed: 0 }], answer: null };
    });

  handle('takeOrderFolder', async (folder, id) => {
    const window = await windowManager.windowOf(id);
    if (!window) return false;
    const design = designOf(window);
    for (let other = await take(folder, design); other; other = await take(folder, design, other.id)) {
      const [name, otherName] = namesOf(design, other.file);
      const message = `${otherName} prints the files that are put into the folder ${folder}. Each design must have a folder of its own.`;
      // Nobody may sit there.
      console.warn(`takeOrderFolder for ${design}: ${message}`);
      const { response } = await (await context.shell).messageBox(id, {
        type: 'question',
        title: 'Which Design Prints Them?',
        message,
        buttons: [`Only ${name}`, `Only ${otherName}`],
        defaultId: 1,
        cancelId: 1,
      });
      if (response !== 0) return false;
    }
    return true;
  });

  handle('leaveOrderFolder', async (folder, id) => {
    const window = await windowManager.windowOf(id);
    await change(folder, async (known) => {
      const last = known.get(FOLDER);
      const isOwn = last && window && !(await isOfOther(last, designOf(window)));
      return {
        lines: isOwn ? [{ ...last, id: randomUUID(), after: last.id, state: null }] : [],
        answer: null,
      };
    });
  });
};

const namesOf = (design: string, other: string): [string, string] => {
  const names = [design, other].map((file) => (isAbsolute(file) ? stemOf(file) : 'Untitled'));
  return names[0] === names[1] ? [design, other] : [names[0]!, names[1]!];
};

const change = <T>(
  folder: string,
  decide: (known: KnownOrders) => Promise<{ readonly lines?: readonly OrderLine[]; readonly answer: T }>,
): Promise<T> => inFolder(join(folder, SHARED_ORDERS), (path) => changeOrdersFile(path, decide));

const isThere = (file: string): Promise<boolean> =>
  reach(file, () => access(file)).then(
    () => true,
    (error: NodeJS.ErrnoException) => error.code !== 'ENOENT',
  );
