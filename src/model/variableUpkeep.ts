import { isEqual, type Values } from '../lib/values';
import { type CanvasRecord, VariableRecord } from './records';
import { displayNameOf, variableMetaForCompoundName, variableNamesFromString } from './references';
import {
  CALC_COUNTER_KEY,
  defaultConfigForKind,
  isCounter,
  KIND_PREFIX_SYS,
  SETTINGS_NAMING_VARIABLES,
} from './variableKinds';

/** The record with each of its variables changed, which it holds in two orders. */
export const mapVariables = (
  record: CanvasRecord,
  change: (variable: VariableRecord) => VariableRecord,
): CanvasRecord => ({
  ...record,
  variables: record.variables.map(change),
  variablesCached: record.variablesCached.map(change),
});

const settingsWithReferences = ['text', 'strokeKey', 'fillKey', 'hideOnPrintKey'];

/**
 * Brings a design's variables in line with what refers to them: objects, print quantities, other variables and the
 * header of the imported data. A reference makes a new variable; what one is and how it is set up belongs to itself.
 * Gives the very record back when nothing about its variables changed.
 */
export const resolveObjectsToVariables = (
  canvasRecord: CanvasRecord,
  header: readonly string[] | null | undefined,
  copies: unknown,
  sets: unknown,
): CanvasRecord => {
  const references = new Set([
    ...canvasRecord.objects.flatMap(({ config }) => referencesInSettings(config)),
    ...variableNamesFromString(copies),
    ...variableNamesFromString(sets),
  ]);
  const variables = keepEqual(
    canvasRecord.variables,
    variablesFromReferences(canvasRecord.variables, references, header ?? []),
  );
  const variablesCached = keepEqual(
    canvasRecord.variablesCached,
    inUserOrder(canvasRecord.variablesCached, variables),
  );
  if (variables === canvasRecord.variables && variablesCached === canvasRecord.variablesCached)
    return canvasRecord;
  return { ...canvasRecord, variables, variablesCached };
};

/** Most objects are the same in every step: they are read once. */
const knownReferences = new WeakMap<Values, readonly string[]>();

const referencesInSettings = (config: Values): readonly string[] => {
  const known = knownReferences.get(config);
  if (known) return known;
  const references = settingsWithReferences.flatMap((key) => variableNamesFromString(config[key]));
  knownReferences.set(config, references);
  return references;
};

const variablesFromReferences = (
  stored: readonly VariableRecord[],
  references: ReadonlySet<string>,
  header: readonly string[],
): readonly VariableRecord[] => {
  const storedByName = new Map([...stored].reverse().map((variable) => [variable.name, variable]));
  const settingReferences = stored.flatMap(({ config }) =>
    SETTINGS_NAMING_VARIABLES.map((key) => config[key]).filter(
      (name) => typeof name === 'string' && name !== '',
    ),
  );
  const byTexts = kindsByName(references);
  const bySettings = kindsByName(settingReferences);
  const byColumns = kindsByName(header);
  const names = new Set([
    ...byTexts.keys(),
    ...stored.map(({ name }) => name),
    ...byColumns.keys(),
    ...bySettings.keys(),
  ]);
  const gathered = [...names].flatMap((name) => {
    const known = storedByName.get(name);
    const inUse = byTexts.has(name) || bySettings.has(name);
    const dataBacked = byColumns.has(name);
    const textKinds = byTexts.get(name) ?? [];
    const named = textKinds[0] ?? bySettings.get(name)?.[0] ?? null;
    // A column says what its variable is only as long as the label doesn't.
    const kind = named ?? (inUse && known ? null : (byColumns.get(name)?.[0] ?? null));
    if (!known) return [VariableRecord({ name, kind, config: defaultConfigForKind(kind) })];
    const isHeld = isSetUp(known) || (known.value !== null && known.kind !== KIND_PREFIX_SYS);
    if (!inUse && !dataBacked && !isHeld) return [];
    // Who writes only another kind into the texts means that one.
    const isRetyped = textKinds.length > 0 && !textKinds.includes(known.kind ?? '');
    return [{ ...ofKind(known, isRetyped ? kind : (known.kind ?? kind)), inUse, dataBacked }];
  });
  const resolved = withCounterNames(gathered);
  if (header.length === 0) return resolved;
  const columns = new Map([...header.entries()].reverse().map(([index, name]) => [name, index]));
  const positions = new Map<string, number>();
  for (const reference of new Set([...references, ...storedByName.keys(), ...header, ...settingReferences])) {
    const name = displayNameOf(reference);
    if (storedByName.has(name)) positions.set(name, columns.get(reference) ?? -1);
  }
  const position = ({ name }: VariableRecord) => positions.get(name) ?? -2;
  return resolved.sort((a, b) => position(a) - position(b));
};

/** Each counter has numbers of its own, whatever it is called. */
const withCounterNames = (variables: readonly VariableRecord[]): VariableRecord[] => {
  const taken = new Set<unknown>();
  return variables.map((variable) => {
    const counter = variable.config[CALC_COUNTER_KEY];
    const isNamed = Boolean(counter) && !taken.has(counter);
    taken.add(counter);
    if (isNamed || !isCounter(variable)) return variable;
    return { ...variable, config: { ...variable.config, [CALC_COUNTER_KEY]: crypto.randomUUID() } };
  });
};

/** The kinds that references write before each variable's name, in their order. */
const kindsByName = (references: Iterable<string>): ReadonlyMap<string, readonly string[]> => {
  const kinds = new Map<string, string[]>();
  for (const reference of references) {
    const meta = variableMetaForCompoundName(reference);
    if (!meta) continue;
    const named = kinds.get(meta.displayName) ?? [];
    if (meta.kind) named.push(meta.kind);
    kinds.set(meta.displayName, named);
  }
  return kinds;
};

/** Whether a variable is more than its value: such a one stays until the user removes it, whatever shows it. */
export const isSetUp = ({ kind, config }: VariableRecord): boolean => {
  const defaults = defaultConfigForKind(kind);
  return Object.entries(config).some(
    ([key, value]) => key !== CALC_COUNTER_KEY && !isEqual(value || null, defaults[key] || null),
  );
};

const ofKind = (variable: VariableRecord, kind: string | null): VariableRecord => {
  const isNew = kind !== variable.kind && !isSetUp(variable);
  const config = { ...defaultConfigForKind(kind), ...(isNew ? {} : variable.config) };
  return { ...variable, kind, config };
};

const inUserOrder = (
  cached: readonly VariableRecord[],
  variables: readonly VariableRecord[],
): readonly VariableRecord[] => {
  const fresh = new Map(variables.map((variable) => [variable.name, variable]));
  const placed = new Set<string>();
  const kept = cached.flatMap((variable) => {
    const current = fresh.get(variable.name);
    if (!current) return [];
    if (placed.has(variable.name)) return [variable];
    placed.add(variable.name);
    return [current];
  });
  return [...kept, ...variables.filter(({ name }) => !placed.has(name))];
};

/** Takes what did not change from the earlier list, so that its readers see the same records. */
const keepEqual = (
  earlier: readonly VariableRecord[],
  variables: readonly VariableRecord[],
): readonly VariableRecord[] => {
  const byName = new Map(earlier.map((variable) => [variable.name, variable]));
  const kept = variables.map((variable) => {
    const same = byName.get(variable.name);
    return same && isEqual(same, variable) ? same : variable;
  });
  return kept.length === earlier.length && kept.every((variable, i) => variable === earlier[i])
    ? earlier
    : kept;
};
