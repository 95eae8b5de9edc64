import { randomUUID } from 'node:crypto';
import { access } from 'node:fs/promises';
import { join } from 'node:path';
import { reach } from '../../desktop/main/reach';
import { thisComputer } from '../../desktop/main/replaceFile';
import type { WindowId } from '../../desktop/main/shell';
import { baseName, stemOf } from '../../lib/paths';
import { handle } from '../../messages/main/registry';
import { SHARED_ORDERS } from '../../model/orders';
import type { MainContext } from './mainContext';
import { hasOwnerEnded, inFolder, noLine, ownerOf } from './orders';
import { changeOrdersFile, type KnownOrders, type OrderLine } from './ordersFile';

// A batch folder belongs to one design, on all computers that have it open. A copy of it would print every order again.

/** Earlier versions keep a line as long as there is a file of its name. */
const FOLDER = `${SHARED_ORDERS}/`;

/** A design in its window. */
interface Asker {
  readonly id: WindowId;
  /** Empty while it is untitled. */
  readonly file: string;
}

export const registerOrderFolders = (context: MainContext): void => {
  const { windowManager } = context;

  /** Whether the line is of another design that is still there. */
  const isOfOther = async (line: OrderLine, { id, file }: Asker): Promise<boolean> => {
    const hasEnded = await hasOwnerEnded(windowManager, line, id);
    if (line.file === '') return !hasEnded;
    if (hasEnded === null) return baseName(line.file).normalize() !== baseName(file).normalize();
    return line.file !== file && (await isThere(line.file));
  };

  /** The line of the other design that has the folder; null when it belongs to this one from now on. */
  const take = (folder: string, asker: Asker, from?: string): Promise<OrderLine | null> =>
    change(folder, async (known) => {
      const last = known.get(FOLDER);
      const isTakenOver = last?.id === from;
      if (last && !isTakenOver && (await isOfOther(last, asker))) return { answer: last };
      const by = ownerOf(asker.id);
      const isFarAway = last && !last.by.startsWith(thisComputer);
      const isSame = last?.file === asker.file && (asker.file !== '' || last.by === by);
      if (!isTakenOver && (isSame || isFarAway)) return { answer: null };
      const line = { ...noLine, id: randomUUID(), after: last?.id ?? null, order: FOLDER, by };
      return { lines: [{ ...line, state: 'kept', changed: 0, file: asker.file }], answer: null };
    });

  handle('takeOrderFolder', async ({ folder, isTitled }, id) => {
    const file = await fileOf(id, isTitled);
    for (
      let other = await take(folder, { id, file });
      other;
      other = await take(folder, { id, file }, other.id)
    ) {
      const [name, otherName] = namesOf(file, other.file);
      const message = `${otherName} prints the files that are put into the folder ${folder}. Each design must have a folder of its own.`;
      // Nobody may sit there.
      console.warn(`takeOrderFolder for ${name}: ${message}`);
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

  handle('leaveOrderFolder', async ({ folder, isTitled }, id) => {
    const file = await fileOf(id, isTitled);
    await change(folder, async (known) => {
      const last = known.get(FOLDER);
      const isOwn = last && !(await isOfOther(last, { id, file }));
      return {
        lines: isOwn ? [{ ...last, id: randomUUID(), after: last.id, state: null }] : [],
        answer: null,
      };
    });
  });

  /** Untitled designs have a temporary file, or the template that they began with. */
  const fileOf = async (id: WindowId, isTitled: boolean): Promise<string> =>
    (isTitled && (await windowManager.windowOf(id))?.file) || '';
};

const namesOf = (file: string, otherFile: string): [string, string] => {
  const [name, other] = [stemOf(file) || 'This Design', stemOf(otherFile) || 'An Untitled Design'];
  return name === other ? [file, otherFile] : [name, other];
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
