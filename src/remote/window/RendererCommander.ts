import type { TakeDataFile } from '../../actions/data/followDataFile';
import { importFailure } from '../../actions/data/importFailure';
import { columnWithTitle } from '../../import/columnTitles';
import { type Operation, wait } from '../../lib/promises';
import { SerialQueue } from '../../lib/serialQueue';
import type { Values } from '../../lib/values';
import type { CommandFailure, Lifecycle } from '../../messages/toMain';
import { notify, request } from '../../messages/window/messages';
import { MOCK_TARGET_PRINTER, PRINTER_ROWS } from '../../model/constants';
import { getOpenFile } from '../../model/openFile';
import type { AppStateRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { drawWhole, LabelsMissing } from '../../printjobs/PrintQueueActions';
import type { Print } from '../../printjobs/print';
import { savedDesign, withFileNow } from '../../printjobs/savedDesign';
import { printOfProgram } from '../../printjobs/takePrint';
import { asPicture } from '../../printjobs/treatment';
import { type CommandPayload, CommandWarning } from '../command';
import { loggedCommand } from '../loggedCommand';
import { type SafeCommandPayload, safePayload } from './safePayload';
import { type CommandPrinter, printerOfCommand } from './selectPrinter';
import { resumePrinting, tellStandstill } from './standstill';

const SETTLE_CHECK_MS = 200;
const SETTLE_CHECKS = 20;

/** Prints what other programs ask of the window's design, one command after another. */
export class RendererCommander {
  private readonly queue = new SerialQueue();
  private queueLength = 0;
  /** By the ids of the commands that run or wait. */
  private readonly stops = new Map<string, AbortController>();

  constructor(
    private readonly store: Store,
    /** Takes in what another program has written into the design's data file. */
    private readonly takeDataFile: TakeDataFile,
  ) {
    tellStandstill(store, () => [...this.stops.keys()]);
  }

  /** Runs the work after all that came before. */
  enqueue<T>(work: Operation<T>): Promise<T> {
    return this.counted(() => this.queue.add(work));
  }

  private async counted<T>(work: Operation<T>): Promise<T> {
    this.queueLength++;
    try {
      return await work();
    } finally {
      this.queueLength--;
    }
  }

  /** Prints no more labels of a command, whether it runs or waits. */
  stopCommand(id: string): void {
    this.stops.get(id)?.abort();
  }

  /** Takes a command as the main process hands it over; its failures go back there. */
  async handleCommandPayload(command: CommandPayload): Promise<void> {
    console.info('handleCommandPayload', loggedCommand(command));
    const requestRef = command.requestRef as string;
    const cameAt = performance.now();
    SendLifecycleToMain('CMD_RECEIVED', undefined, requestRef);
    const stop = new AbortController();
    this.stops.set(requestRef, stop);
    try {
      await documentSettled();
      await this.counted(() => this.run(command, { cameAt, signal: stop.signal }));
    } catch (error) {
      reportFailure(requestRef, error as Error);
    }
    this.stops.delete(requestRef);
    notify('commandEnded');
  }

  /** Its labels are drawn while those of the next command are prepared. Rejects for a command that is refused. */
  private async run(payload: CommandPayload, circumstances: Circumstances): Promise<void> {
    const { dispatch, getState } = this.store;
    const { requestRef } = payload;
    const report: Report = (lifecycle) =>
      SendLifecycleToMain(lifecycle, { commanderQueueLength: this.queueLength }, requestRef);
    const fail = (error: Error) => reportFailure(requestRef as string, error);
    const { drawn } = await this.queue.add(async () => {
      if (circumstances.signal.aborted) return {};
      const file = savedDesign(await withFileNow(getState(), circumstances.cameAt));
      const command = checkedCommand(payload, file);
      try {
        const print = await this.prepare(command, file, circumstances, report);
        if (!print) return {};
        await dispatch(resumePrinting(print.printer.id));
        return { drawn: dispatch(drawWhole(print)).catch(fail) };
      } catch (error) {
        fail(error as Error);
        return {};
      }
    });
    // Before the finish: with its last label out, the command then counts as printed.
    await drawn;
    report('PRINT_FINISH');
  }

  /** The print that the command asks for, of the newest version of the design and of its rows. */
  private async prepare(
    command: SafeCommandPayload,
    file: AppStateRecord,
    { cameAt, signal }: Circumstances,
    report: Report,
  ): Promise<Print | null> {
    const { dispatch, getState } = this.store;
    // A program that gives the values needs no list.
    const isOfRows = Object.keys(command.variables).length === 0;
    const printsRows = isOfRows && showsRows(command.rows, file);
    const rows = await rowsRead(this.takeDataFile({ printsRows, isAsked: command.reloadData }));
    const now = getState();
    const state = await withFileNow(rows ? { ...now, dataImport: rows } : now, cameAt);
    const chosen = printerOfCommand(command.printer, state);
    report('PRINT_START');
    return dispatch(
      printOfProgram(
        { ...command, areForeign: command.isForeign },
        {
          requestRef: command.requestRef,
          signal,
          printer: chosen.printer,
          design: withSettingsOf(command, chosen, savedDesign(state)),
        },
      ),
    );
  }
}

type Report = (lifecycle: Lifecycle) => void;

interface Circumstances {
  readonly cameAt: number;
  /** Aborted when nobody waits for further labels. */
  readonly signal: AbortSignal;
}

/** A load takes the time that it takes, and ends. Fails when none begins. */
const documentSettled = async (): Promise<void> => {
  for (let check = 1; !getOpenFile().isSettled; check++) {
    const isLoading = getOpenFile().isSettled === false;
    if (!isLoading && check >= SETTLE_CHECKS) throw new Error('waiting hasSettledDocumentLoad:null');
    await wait(SETTLE_CHECK_MS);
  }
};

/** The command as the design understands it. Fails when that can't print it. */
const checkedCommand = (payload: CommandPayload, design: AppStateRecord): SafeCommandPayload => {
  const { canvasRecord, dataImport } = design;
  const command = safePayload(payload, canvasRecord.present.variables, (title) =>
    columnWithTitle(dataImport, title),
  );
  const { warnings, ignoreWarnings } = command;
  if (warnings.length === 0) return command;
  const text = warnings.join(', ');
  if (!ignoreWarnings) throw new CommandWarning(`${text}. Use 'ignoreWarnings': true to continue.`);
  console.warn(`handleUnsafePayload ignores: ${text}`);
  return command;
};

/** Turned and moved labels are this command's alone. */
const withSettingsOf = (
  { rotate, tuneX, tuneY, wantsPicture }: SafeCommandPayload,
  { target }: CommandPrinter,
  design: AppStateRecord,
): AppStateRecord => {
  const { labelConfig } = design;
  const turned = { ...labelConfig, rotate: rotate ? !labelConfig.rotate : labelConfig.rotate };
  const printerConfig = {
    ...labelConfig.printerConfig,
    [MOCK_TARGET_PRINTER]: target,
    ...(tuneX && { tuneX }),
    ...(tuneY && { tuneY }),
  };
  const label = { ...turned, printerConfig };
  return { ...design, labelConfig: wantsPicture ? asPicture(label) : label };
};

/** Whether anything of the label may come from the list. */
const showsRows = (rows: string | null, { labelConfig, canvasRecord }: AppStateRecord): boolean =>
  Boolean(rows || labelConfig.printerConfig[PRINTER_ROWS]) ||
  canvasRecord.present.variables.some(({ inUse, dataBacked, kind }) => inUse && (dataBacked || kind));

/** Old rows must not print when the new ones can't be read: whoever sent the command learns why. */
const rowsRead = async <T>(reading: Promise<T>): Promise<T> => {
  try {
    return await reading;
  } catch (error) {
    const { message } = error as Error;
    throw new Error(importFailure(error as Error)?.text ?? message);
  }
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

/** The main process passes the text on to whoever waits for the labels. */
export const reportFailure = (requestRef: string, error: Error): void => {
  console.error(`remote command failed: ${error.message}`);
  request('commandFailed', { requestRef, error: error.message, kind: kindOf(error) }).catch((failure) =>
    console.error('commandFailed:', failure),
  );
};

const kindOf = (error: Error): CommandFailure['kind'] => {
  if (error instanceof CommandWarning) return 'warning';
  return error instanceof LabelsMissing && error.othersPrint ? 'labels missing' : undefined;
};
