import { getOpenFile } from '../../model/openFile';
import type { AppStateRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';

// A column that got another title in the list: the labels would print without their prices.

let read = '';

/** Why the labels lack values that they had; null once the user has read it, and means them as they are. */
export const unreadLoss = (state: AppStateRecord): string | null => {
  const loss = lossOf(state);
  if (loss === read) return null;
  read = loss;
  return loss && `${loss} Please print again if it may be missing.`;
};

/** Empty where the user has typed a value in place of the column. */
const lossOf = ({ canvasRecord }: AppStateRecord): string => {
  const blank = canvasRecord.present.variables.filter(({ inUse, value }) => inUse && !value);
  const names = new Set(blank.flatMap((variable) => [variable.name, variableRecordToCompoundName(variable)]));
  const lost = getOpenFile().lackingColumns.filter((name) => names.has(name));
  return lost.length > 0 ? `The data has no column ${lost.join(', ')} any more, which the label shows.` : '';
};
