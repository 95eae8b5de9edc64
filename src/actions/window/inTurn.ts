import type { Operation } from '../../lib/promises';
import { SerialQueue } from '../../lib/serialQueue';
import { registerPendingOperation } from './pendingOperations';

/** A paste may take a moment: what is asked for after it comes after it. */
const commands = new SerialQueue();

/** Carries out a command when all that was asked for before is done. A print waits for it. */
export const inTurn = (command: Operation<void>): Promise<void> =>
  registerPendingOperation(commands.add(command));
