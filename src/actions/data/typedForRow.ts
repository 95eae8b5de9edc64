import { appStateWithCanvas } from '../../model/designFile';
import type { AppStateRecord } from '../../model/records';
import { isCounter } from '../../model/variableKinds';
import { savedValue } from '../variables/variableValues';

// Fields without a column are typed for the row that shows: "ICU" for one patient isn't for the next.

/** The variables that were typed since the row was chosen. */
let typed = new Set<string>();
/** Those of the row before, until the next one is on the label. */
let leaving: ReadonlySet<string> = new Set();

export const noteTypedForRow = (name: string): void => void typed.add(name);

/** Another row is chosen: what is typed from now on belongs to that one. */
export const leaveTyped = (): void => {
  leaving = new Set([...leaving, ...typed]);
  typed = new Set();
};

export const typedHasLeft = (): void => {
  leaving = new Set();
};

/** The design with the fields of the row before as its file has them. */
export const withoutLeaving = (state: AppStateRecord): AppStateRecord => {
  if (leaving.size === 0) return state;
  const { present } = state.canvasRecord;
  const variables = present.variables.map((variable) => {
    const { name, dataBacked } = variable;
    const leaves = leaving.has(name) && !typed.has(name) && !dataBacked && !isCounter(variable);
    return leaves ? { ...variable, value: state.saved ? savedValue(state, variable) : '' } : variable;
  });
  return appStateWithCanvas(state, { ...present, variables });
};
