import { noteStanding, noteSuccess } from '../actions/document/notes';
import { windowTitle } from '../actions/record/unsavedChanges';
import { ellipsisLength } from '../lib/texts';
import type { AppStateRecord, PrintJobRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import {
  KIND_PREFIX_CAMERA,
  KIND_PREFIX_KV,
  KIND_PREFIX_PATH,
  KIND_PREFIX_SYS,
} from '../model/variableKinds';

/** Kinds whose values tell nobody which label it is. */
const namelessKinds: readonly (string | null)[] = [
  KIND_PREFIX_SYS,
  KIND_PREFIX_CAMERA,
  KIND_PREFIX_KV,
  KIND_PREFIX_PATH,
];
const MOST_VALUES = 3;
const LONGEST = 80;

/** What people would call a printed label: its first values, else its design. */
export const labelName = ({ variables }: PrintJobRecord, state: AppStateRecord): string => {
  const values = state.canvasRecord.present.variablesCached
    .filter(({ inUse, kind }) => inUse && !namelessKinds.includes(kind))
    .map((variable) => String(variables?.[variableRecordToCompoundName(variable)] ?? '').trim())
    .filter(Boolean);
  return ellipsisLength(values.slice(0, MOST_VALUES).join(', '), LONGEST) || windowTitle(state);
};

const REPEATED = 'printed again';

/** Until the next print: a name that stays on the screen is read by whoever comes then. */
export const tellRepeated = (name: string): void => noteSuccess(REPEATED, `Printed again: ${name}`);
export const repeatedWasSeen = (): void => noteStanding(REPEATED, '');
