import { importFailure, tellFailureAside } from '../../actions/data/importFailure';
import { onOwnRows } from '../../actions/data/ownRows';
import { lostColumns } from '../../actions/data/shownColumns';
import { refuseDamagedDesign } from '../../actions/document/designDamage';
import { takeNewerFile } from '../../actions/document/newerFile';
import { columnWithTitle } from '../../import/columnTitles';
import { forgetOldest } from '../../lib/forgetOldest';
import { type Operation, wait } from '../../lib/promises';
import { SerialQueue } from '../../lib/serialQueue';
import type { Values } from '../../lib/values';
import type { Lifecycle } from '../../messages/toMain';
import { notify, request } from '../../messages/window/messages';
import { isBusy } from '../../model/busy';
import { MOCK_TARGET_PRINTER, PRINTER_ROWS } from '../../model/constants';
import { getOpenFile } from '../../model/openFile';
import type { AppStateRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { type PrintOptions, printCopy, serviceQueue, tryAgain } from '../../printjobs/PrintQueueActions';
import type { Stop } from '../../printjobs/printerRows';
import { otherListDoubt, withSavedLayout, withSavedRows } from '../../printjobs/savedValues';
import { isUsersTurn, takeTurn } from '../../printjobs/turns';
import type { CommandPayload } from '../command';
import { loggedCommand } from '../loggedCommand';
import type { TakeDataFile } from './dataFile';
import { missingColumns } from './orderColumns';
import { type SafeCommandPayload, safePayload } from './safePayload';
import {
  type CommandPrinter,
  type PrinterOptions,
  printerOfCommand,
  selectPrinterCallback,
} from './selectPrinter';
import { faultFor, StoppedQueue } from './stoppedQueue';

/** A look at the design's file holds so long, for commands that came before it. */
const LOOK_HOLDS_MS = 500;

const SETTLE_CHECK_MS = 200;
const SETTLE_CHECKS = 20;

/** Prints what other programs ask of the window's design, one command after another. */
export class RendererCommander {
  private readonly queue = new SerialQueue();
  private queueLength = 0;
  /** References of the commands that have printed here. */
  private readonly printed = new Set<string>();
  private readonly stops = new Map<unknown, AbortController>();
  private readonly stoppedQueue: StoppedQueue;
  /** When the last look at the design's file began. */
  private lookedAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly store: Store,
    /** Takes in what another program has written into the design's data file. */
    private readonly takeDataFile: TakeDataFile,
  ) {
    this.stoppedQueue = new StoppedQueue(store, {
      has: (id) => this.printed.has(id),
    });
  }

  /** Runs the work after all that came before. Resolves when it has ended, whatever its outcome. */
  async enqueue(work: Operation<unknown>): Promise<void> {
    this.queueLength++;
    try {
      await this.queue.add(work);
    } catch (error) {
      console.error('RendererCommander caught/muting error:', (error as Error).message);
    } finally {
      this.queueLength--;
    }
  }

  selectPrinterCallback(options: PrinterOptions): Promise<void> {
    return this.store.dispatch(selectPrinterCallback(options));
  }

  /** Prints no more labels of a command, whether it runs or waits. */
  stopCommand(requestRef: string): void {
    this.stops.get(requestRef)?.abort();
  }

  /** Takes a command as the main process hands it over; its failures go back there. */
  async handleCommandPayload(command: CommandPayload): Promise<void> {
    console.info('handleCommandPayload', loggedCommand(command));
    const { requestRef } = command;
    const cameAt = performance.now();
    SendLifecycleToMain('CMD_RECEIVED', undefined, requestRef);
    const stop = new AbortController();
    this.stops.set(requestRef, stop);
    try {
      await documentSettled();
      await this.enqueue(() => this.run(command, cameAt));
    } catch (error) {
      reportFailure(command, (error as Error).message);
    }
    this.stops.delete(requestRef);
    notify('commandEnded');
  }

  /** The command as the newest version of the design understands it. Fails when that can't print it. */
  private async readCommand(command: CommandPayload, cameAt: number): Promise<SafeCommandPayload> {
    await this.takeNewest(cameAt);
    refuseDamagedDesign(this.store.getState());
    const { canvasRecord, dataImport } = this.store.getState();
    const safeCommand = safePayload(command, canvasRecord.present.variables, (title) =>
      columnWithTitle(dataImport, title),
    );
    const { warnings, ignoreWarnings } = safeCommand;
    if (warnings.length > 0) {
      const text = warnings.join(', ');
      if (!ignoreWarnings) throw new Error(`warning: ${text}. Use 'ignoreWarnings': true to continue.`);
      console.warn(`handleUnsafePayload ignores: ${text}`);
    }
    if (!this.store.getState().selectedPrinter)
      throw new Error('RendererCommander dispatchPayload can not print');
    return safeCommand;
  }

  /** Of many commands that come at once, each would wait for the disk in its turn. */
  private async takeNewest(cameAt: number): Promise<void> {
    const now = performance.now();
    if (cameAt < this.lookedAt && now - this.lookedAt < LOOK_HOLDS_MS) return;
    await this.store.dispatch(takeNewerFile());
    this.lookedAt = now;
  }

  private async run(payload: CommandPayload, cameAt: number): Promise<void> {
    const { dispatch, getState } = this.store;
    const { requestRef } = payload;
    const signal = this.stops.get(requestRef)?.signal;
    while ((dispatch(isUsersTurn()) || isDrawingPrint(getState())) && !signal?.aborted)
      await wait(SETTLE_CHECK_MS);
    if (signal?.aborted) return;
    // From here on the window's design may change, and its printer be the command's: what the user prints waits.
    const { endTurn } = await dispatch(takeTurn('program', async () => {}));
    const readAndPrint = async () => {
      const command = await this.readCommand(payload, cameAt).catch((error: Error) => {
        reportFailure(payload, error.message);
        throw error;
      });
      await this.print(command, signal);
    };
    try {
      // Its sender knows the design, and not which order came last.
      await dispatch(onOwnRows(readAndPrint));
    } finally {
      endTurn();
    }
  }

  private async print(command: SafeCommandPayload, signal: AbortSignal | undefined): Promise<void> {
    const { dispatch, getState } = this.store;
    const { requestRef, printer } = command;
    const report = (lifecycle: Lifecycle) =>
      SendLifecycleToMain(lifecycle, { commanderQueueLength: this.queueLength }, requestRef);
    try {
      const chosen = printerOfCommand(printer, getState());
      report('PRINT_START');
      // A program that gives the values needs no list.
      const isOfRows = Object.keys(command.variables).length === 0;
      const printsRows = isOfRows && showsRows(command.rows, getState());
      await rowsRead(this.takeDataFile({ printsRows, isAsked: command.reloadData }));
      if (isOfRows) requireRows(getState());
      await this.resumePrinting(chosen.printer.id);
      if (requestRef) this.printed.add(requestRef);
      forgetOldest(this.printed);
      await dispatch(printCopy(printOptions(command, chosen, getState(), signal)));
      const fault = faultFor(this.store, chosen.printer.id);
      if (fault) throw new Stopped(fault);
    } catch (error) {
      const { message } = error as Error;
      if (requestRef && error instanceof Stopped) await this.stoppedQueue.tell(requestRef, error.stop);
      else reportFailure(command, message);
      throw error;
    } finally {
      report('PRINT_FINISH');
    }
  }

  /** What an earlier command could not print is tried again: nobody may sit at this window to do it. */
  private async resumePrinting(printerId: string): Promise<void> {
    const fault = faultFor(this.store, printerId);
    const { job, queue } = this.store.getState().printQueue;
    const stopped = fault?.job ?? job ?? queue[0];
    if (fault && stopped && this.printed.has(stopped.id)) {
      await this.store.dispatch(tryAgain(fault));
      await this.store.dispatch(serviceQueue());
    }
  }
}

/** The labels are drawn, and wait. */
class Stopped extends Error {
  constructor(readonly stop: Stop) {
    super(stop.error);
  }
}

/** A person prints in the window, too: the command's labels follow. A print that stopped draws no more. */
const isDrawingPrint = (state: AppStateRecord): boolean =>
  state.printQueue.spoolingProgress !== null && isBusy(state);

/** A load takes the time that it takes, and ends. Fails when none begins. */
const documentSettled = async (): Promise<void> => {
  for (let check = 1; !getOpenFile().isSettled; check++) {
    const isLoading = getOpenFile().isSettled === false;
    if (!isLoading && check >= SETTLE_CHECKS) throw new Error('waiting hasSettledDocumentLoad:null');
    await wait(SETTLE_CHECK_MS);
  }
};

/** Turned and moved labels are this command's alone: the design stays as it is. */
const printOptions = (
  command: SafeCommandPayload,
  { printer, target }: CommandPrinter,
  state: AppStateRecord,
  signal: AbortSignal | undefined,
): PrintOptions => {
  const { copies, sets, variables, rows, skip, rotate, tuneX, tuneY } = command;
  const { requestRef, isForeign, wantsPicture, returnsLabels } = command;
  const { rotate: isTurned, printerConfig } = withSavedLayout(state).labelConfig;
  const label = {
    rotate: rotate ? !isTurned : isTurned,
    printerConfig: {
      ...printerConfig,
      [MOCK_TARGET_PRINTER]: target,
      ...(tuneX && { tuneX }),
      ...(tuneY && { tuneY }),
    },
  };
  const requestContext = {
    requestRef,
    printer,
    label,
    signal,
    hasForeignValues: isForeign,
    isOfFile: true,
    wantsPicture,
    returnsLabels,
  };
  return { copies, sets, variables, rows, skip, requestContext, throwErrors: true };
};

/** Whether anything of the label may come from the list, in the file or in the window. */
const showsRows = (rows: string | null, { saved, labelConfig, canvasRecord }: AppStateRecord): boolean => {
  const chosen = rows || (saved?.labelConfig ?? labelConfig).printerConfig[PRINTER_ROWS];
  const variables = [...(saved?.canvasRecord.variables ?? []), ...canvasRecord.present.variables];
  return Boolean(chosen) || variables.some(({ inUse, dataBacked, kind }) => inUse && (dataBacked || kind));
};

/** Old rows must not print when the new ones can't be read: whoever sent the command learns why. */
const rowsRead = async (reading: Promise<void>): Promise<void> => {
  try {
    await reading;
  } catch (error) {
    void tellFailureAside(error as Error);
    const { message } = error as Error;
    throw new Error(importFailure(error as Error)?.text ?? message);
  }
};

/** Nobody who could read the note in the window sees labels of another list, or without their price. */
const requireRows = (state: AppStateRecord): void => {
  const doubt = otherListDoubt(state);
  if (doubt) throw new Error(doubt);
  const design = withSavedRows(state);
  // The list may be newer than the design's file.
  const missing = [...new Set([...missingColumns(design.dataImport.header, design), ...lostColumns(design)])];
  if (missing.length > 0)
    throw new Error(`The data has no column ${missing.join(', ')} any more, which the label shows.`);
};

const SendLifecycleToMain = (
  lifecycle: Lifecycle,
  message: Values | undefined,
  requestRef: unknown,
): void => {
  request('lifecycleStatus', { lifecycle, message, requestRef: requestRef as string | undefined }).catch(
    (error) => console.error(`SendLifecycleToMain ${lifecycle}:`, error),
  );
};

/** The main process passes the text on to whoever waits for the command. */
const reportFailure = ({ requestRef }: CommandPayload, error: string, othersPrint?: boolean): void => {
  console.error(`remote command failed: ${error}`);
  request('commandFailed', { requestRef: requestRef as string, error, othersPrint }).catch((failure) =>
    console.error('commandFailed:', failure),
  );
};
