import type { AppThunk } from '../../model/store';
import { drawWhole } from '../printCopy';
import { type LabelOptions, printOfProgram, type RequestContext } from '../takePrint';

/** Prints as a command of another program does. Rejects when a label is missing. */
export const printByProgram =
  (labels: LabelOptions = {}, context: RequestContext = {}): AppThunk<Promise<number>> =>
  async (dispatch) => {
    const print = await dispatch(printOfProgram(labels, context));
    return (await dispatch(drawWhole(print!))).planned;
  };
