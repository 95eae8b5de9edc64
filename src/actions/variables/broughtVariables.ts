import type { Values } from '../../lib/values';
import { isEqual } from '../../lib/values';
import type { CanvasObjectRecord, CanvasRecord, VariableRecord } from '../../model/records';
import { displayNameOf, variableNamesFromString } from '../../model/references';
import { withoutCount } from '../../model/serialNumbers';
import {
  defaultConfigForKind,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_STRESS,
  KIND_PREFIX_SYS,
  SCRIPT_KEY,
  SETTINGS_NAMING_VARIABLES,
} from '../../model/variableKinds';
import { isSetUp } from '../../model/variableUpkeep';
import { withoutBareValue } from '../../variables/valueMap';
import { inObject, inVariable, type Renaming, referringSettings } from './variableReferences';

// Copied objects bring the variables that they show: without its terms or its unit, a text prints something else.

type WithVariables = Pick<CanvasRecord, 'objects' | 'variables'>;

/** The variables that objects show, and those that these need. */
export const variablesOf = (
  objects: readonly CanvasObjectRecord[],
  variables: readonly VariableRecord[],
): readonly VariableRecord[] => {
  const needed = new Set<VariableRecord>();
  const add = (isNeeded: (name: string) => boolean): void => {
    for (const variable of variables) {
      if (needed.has(variable) || !isNeeded(variable.name)) continue;
      needed.add(variable);
      add((name) => isNamedIn(variable.config, name));
    }
  };
  const texts = objects.flatMap(({ config }) => referringSettings.map((key) => config[key]));
  const shown = new Set(texts.flatMap(variableNamesFromString).map(displayNameOf));
  add((name) => shown.has(name));
  return variables.filter((variable) => needed.has(variable));
};

const isNamedIn = (config: Values, name: string): boolean =>
  SETTINGS_NAMING_VARIABLES.some((key) => displayNameOf(String(config[key] ?? '')) === name) ||
  String(config[SCRIPT_KEY] ?? '')
    .split(/[^\w$]+/)
    .includes(name);

export interface Brought extends WithVariables {
  /** What the user should know of variables that both designs have. */
  readonly notes: readonly string[];
}

/**
 * What pasted objects become in a design, and its variables with theirs. Those that the design has stay as they are, and
 * pasted objects show them. Only terms that it doesn't stress, and a variable of another kind, come beside its own.
 */
export const bringVariables = (
  present: readonly VariableRecord[],
  copied: WithVariables,
  /** Copied in this design, whose variables may have changed since. */
  isOwn: boolean,
): Brought => {
  const renamings: Renaming[] = [];
  const notes: string[] = [];
  const added: VariableRecord[] = [];
  let variables = present;
  const refer = (from: VariableRecord, to: Renaming['to']) => {
    if (from.name !== to.name || from.kind !== to.kind) renamings.push({ from, to });
  };
  for (const entry of copied.variables) {
    // In another design, a counter has numbers of its own.
    const variable = isOwn ? entry : { ...entry, config: withoutCount(entry.config) };
    const known = present.find(({ name }) => name === variable.name);
    if (!known) {
      added.push(variable);
    } else if (isOwn || showsAsCopied(known, variable) || isPlain(variable)) {
      refer(variable, known);
    } else if (canTakeSettings(known, variable, present)) {
      const { kind, config } = variable;
      const value = known.dataBacked || known.value ? known.value : variable.value;
      variables = variables.map((other) =>
        other.name === known.name
          ? { ...known, kind, config, value }
          : inVariable(other, { from: known, to: variable }),
      );
    } else if (known.dataBacked || known.kind === KIND_PREFIX_SYS) {
      refer(variable, known);
      notes.push(
        `${labelOf(known)} is set up in another way in this design. What was pasted shows it as this design does.`,
      );
    } else {
      const own = ownName(variable, present, copied.variables);
      refer(variable, { ...variable, name: own });
      if (!present.some(({ name }) => name === own)) added.push({ ...variable, name: own });
      notes.push(
        `This design has another ${labelOf(known)}. What was pasted shows ${own}, which is as it was copied.`,
      );
    }
  }
  const renamed = <T>(entry: T, rename: (entry: T, renaming: Renaming) => T): T =>
    renamings.reduce(rename, entry);
  return {
    objects: copied.objects.map((object) =>
      renamed(object, (entry, renaming) => inObject(entry, referringSettings, renaming)),
    ),
    variables: [...variables, ...added.map((variable) => renamed(variable, inVariable))],
    notes,
  };
};

const labelOf = ({ name }: VariableRecord): string => name.replace('$', '');

const isPlain = (variable: VariableRecord): boolean => variable.kind === null && !isSetUp(variable);

const showsAsCopied = (a: VariableRecord, b: VariableRecord): boolean =>
  a.kind === b.kind && (a.kind !== KIND_PREFIX_STRESS || isEqual(settingsOf(a), settingsOf(b)));

const settingsOf = ({ kind, config }: VariableRecord): Values => ({
  ...defaultConfigForKind(kind),
  ...config,
});

/** Whether nothing in the design looks different once this variable has these settings. */
const canTakeSettings = (
  known: VariableRecord,
  { kind }: VariableRecord,
  variables: readonly VariableRecord[],
): boolean => {
  if (isSetUp(known)) return false;
  if (!known.inUse) return true;
  // Texts that show it without a kind go on showing what it holds.
  const isNamed = variables.some(({ config }) =>
    SETTINGS_NAMING_VARIABLES.some((key) => config[key] === known.name),
  );
  return known.kind === null && !isNamed && ![...withoutBareValue, KIND_PREFIX_ALIAS].includes(kind ?? '');
};

/** A free name, or that of the variable which an earlier paste has brought. */
const ownName = (
  variable: VariableRecord,
  present: readonly VariableRecord[],
  copied: readonly VariableRecord[],
): string => {
  for (let number = 2; ; number++) {
    const name = `${variable.name}_${number}`;
    if (copied.some((other) => other.name === name)) continue;
    const known = present.find((other) => other.name === name);
    if (!known || (showsAsCopied(known, variable) && known.value === variable.value)) return name;
  }
};
