import { updateCanvasRecordMinor } from '../actions/canvasRecord';
import { mergeVariables } from '../actions/variableValues';
import { updatedSavedWindowState } from '../actions/windowMeta';
import { retryOperation } from '../lib/promises';
import type { Values } from '../lib/values';
import { appStateWithCanvas } from '../model/designFile';
import { buildPrintJob } from '../model/printJobBuilder';
import type { AppStateRecord, PrinterRecord, PrintJobRecord } from '../model/records';
import { variableRecordsToSimpleJS } from '../model/references';
import type { AppThunk, Dispatch } from '../model/store';
import { KIND_PREFIX_SYS } from '../model/variableKinds';
import { multipassVariableValueMap } from '../variables/valueMap';
import { advancedCounters, type Place, shownSystemValues, systemValues } from './counters';
import { PrintCanvas } from './PrintCanvas';
import type { PlannedLabel } from './plan';
import { jobQueued, queueError, setSpooling } from './queue';
import { treatmentFor, treatPicture } from './treatment';

const RETRY_RENDER_INTERVAL = 1000;
const RETRY_RENDER_TIMES = 5;

/** The labels of a print and where each has its values from. */
export interface LabelSource {
  readonly plan: readonly PlannedLabel[];
  readonly placeOf: (label: PlannedLabel) => Place;
  readonly stateOf: (design: AppStateRecord, label: PlannedLabel) => AppStateRecord;
  readonly dataOf: (label: PlannedLabel) => Values;
}

export interface LabelOptions {
  /** Printer settings for this print alone. */
  readonly settings?: Values;
  readonly requestRef?: string;
}

/** Renders the labels one after another and queues each for the printer. */
export const printLabels =
  (printer: PrinterRecord, source: LabelSource, options: LabelOptions): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (getState().printQueue.spoolingProgress !== null) throw new Error('Printing busy. Try again.');
    dispatch(setSpooling(0));
    const canvas = await PrintCanvas.ofDesign(getState());
    const { plan } = source;
    const jobs = new JobRow(dispatch);
    const { labelConfig } = getState();
    const config = { ...labelConfig, printerConfig: { ...labelConfig.printerConfig, ...options.settings } };
    for (const [i, label] of plan.entries()) {
      if (getState().printQueue.spoolingProgress === null) break;
      dispatch(setSpooling(i / plan.length, plan.length - i));
      const place = source.placeOf(label);
      const design = canvas.state.canvasRecord.present;
      const state = source.stateOf(canvas.state, label);
      const shown = shownSystemValues(design.variables, place);
      const rendered = appStateWithCanvas(state, mergeVariables(state.canvasRecord.present, shown));
      await retryOperation(
        () => canvas.draw(rendered),
        RETRY_RENDER_INTERVAL,
        RETRY_RENDER_TIMES,
        'printLabels',
      );
      const picture = treatPicture(canvas.read(), treatmentFor(config, printer.id));
      const variables = {
        ...variableRecordsToSimpleJS(design.variables),
        ...Object.fromEntries(
          Object.entries(systemValues(place)).map(([name, value]) => [`${KIND_PREFIX_SYS}:${name}`, value]),
        ),
        ...source.dataOf(label),
        ...multipassVariableValueMap(rendered),
      };
      await jobs.add(
        buildPrintJob({
          printer,
          image: new Uint8Array(picture.data.buffer),
          imageWidth: picture.width,
          imageHeight: picture.height,
          svg: null,
          copies: label.jobCopies,
          labelConfig: config,
          printQueue: getState().printQueue,
          variables,
          requestRef: options.requestRef,
        }),
      );
      const advanced = advancedCounters(design, place);
      canvas.state = appStateWithCanvas(canvas.state, mergeVariables(design, advanced));
    }
    await jobs.end();
    dispatch(setSpooling(null));
    await canvas.dispose();
  };

/** Tells each job whether it begins its print and whether more follow, and so waits for the next one. */
class JobRow {
  private held: PrintJobRecord | null = null;
  private isFirst = true;

  constructor(private readonly dispatch: Dispatch) {}

  async add(job: PrintJobRecord): Promise<void> {
    if (this.held) await this.dispatch(jobQueued({ ...this.held, moreLabelsToPrint: true }));
    this.held = { ...job, isFirstLabel: this.isFirst };
    this.isFirst = false;
  }

  async end(): Promise<void> {
    if (this.held) await this.dispatch(jobQueued({ ...this.held, moreLabelsToPrint: false }));
    this.held = null;
  }
}
