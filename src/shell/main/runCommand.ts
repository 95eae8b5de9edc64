import { reach } from '../../desktop/main/reach';
import type { Command } from '../../remote/main/command';
import type { RunCommand } from '../../remote/main/handOver';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import { DesignOpenings } from './designOpenings';
import type { ErrorBoxes } from './errorBoxes';
import type { MainContext } from './mainContext';
import { tryOpenDesignAtPath } from './openDesign';
import { type FileFault, readingFault, realFile } from './readingFault';

/** How many designs links open before the user. A batch file can name hundreds; the next ones print out of sight. */
const MOST_SHOWN = 5;

/** Gives commands of other programs to the windows of their designs, which open for it when they are closed. */
export const makeRunCommand = (context: MainContext, errorBoxes: ErrorBoxes): RunCommand => {
  const { windowManager } = context;
  const openings = new DesignOpenings();

  /** Files of designs that links have opened before the user. */
  const shown = new Set<string>();

  const openWindow = async (
    path: string,
    command: Command,
    { end, isAside = false, file }: { end?: () => void; isAside?: boolean; file: string },
  ): Promise<void> => {
    const { id, payload, sender } = command;
    const behavior = payload?.window;
    await tryOpenDesignAtPath(context, path, {
      activeBehavior: typeof behavior === 'string' && behavior && !isAside ? behavior : undefined,
      isForRequest: sender !== 'link' || isAside,
      file,
      onShow: (window) => {
        if (!requestCallbacks.get(id)) {
          end?.();
          return;
        }
        command.window = window.id ?? path;
        requestCallbacks.showLife(command.window);
        windowManager.startCommand(window, end);
        window.send('remoteCommand', { ...payload, requestRef: id });
        void command.ended.then(() => window.send('stopCommand', id));
      },
    });
  };

  return async (path, command) => {
    const isOfLink = command.sender === 'link';
    const check = (fault: FileFault | null): void => {
      if (!fault) return;
      // Other programs get an answer.
      if (isOfLink) void errorBoxes.add(fault.title, fault.text);
      throw new Error(`${fault.title}: ${path}`);
    };
    const fault = await readingFault(path);
    // Whoever sent it knows only the design's name.
    if (fault?.kind === 'missing' && !isOfLink) throw new Error('file not found');
    check(fault);
    const file = await realFile(path);
    const known = windowManager.windowOfFile(file);
    if (known) return openWindow(path, command, { file });
    const end = await openings.begin();
    try {
      // A damaged design would only tell its window's user, who may never see a window that prints out of sight.
      const { designFault } = await import('./designFault');
      check(await reach(path, () => designFault(path)));
      const open = windowManager.openDesigns().filter((design) => shown.has(design));
      const isAside = open.length >= MOST_SHOWN;
      if (isOfLink && !isAside) shown.add(file);
      await openWindow(path, command, { end, isAside, file });
    } catch (error) {
      end();
      throw error;
    }
  };
};
