import { isEqual, type Values } from '../lib/values';
import { type CanvasRecord, VariableRecord } from './records';
import { type VariableMeta, variableMetaForCompoundName, variableNamesFromString } from './references';
import {
  defaultConfigForKind,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_KV,
  KIND_PREFIX_LIST,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_SYS,
  SETTINGS_NAMING_VARIABLES,
} from './variableKinds';

const settingsWithReferences = ['text', 'strokeKey', 'fillKey', 'hideOnPrintKey'];

/**
 * Rebuilds a design's variables from what refers to them: objects, print quantities, other variables and the
 * header of the imported data. Gives the very record back when nothing about its variables changed.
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
  const inUse = new Set([...references, ...settingReferences]);
  const columns = new Map([...header.entries()].reverse().map(([index, name]) => [name, index]));
  const candidates = new Set([
    ...references,
    ...stored.map(({ name }) => name),
    ...header,
    ...settingReferences,
  ]);

  // Whatever kind they name.
  const named = new Set([...inUse, ...header].map((name) => name.slice(name.lastIndexOf(':') + 1)));

  const gathered = new Map<string, VariableRecord>();
  const positions = new Map<string, number>();
  for (const candidate of candidates) {
    const meta = variableMetaForCompoundName(candidate);
    if (!meta) continue;
    const { compoundName, displayName } = meta;
    const known = storedByName.get(displayName);
    if (!known) {
      gathered.set(
        displayName,
        VariableRecord({ name: displayName, kind: meta.kind, config: meta.defaultConfig }),
      );
      continue;
    }
    positions.set(displayName, columns.get(compoundName) ?? -1);
    const flags = {
      inUse: inUse.has(compoundName) || inUse.has(displayName),
      dataBacked: columns.has(compoundName) || columns.has(displayName),
    };
    const unused = !flags.inUse && !flags.dataBacked;
    const isLetGo = !named.has(displayName) && holdsSettings(known);
    if (unused && !isLetGo && (known.value === null || known.kind === KIND_PREFIX_SYS)) continue;
    // From now on it goes by its value, and leaves without one.
    const held = isLetGo ? { ...known, value: known.value ?? '' } : known;
    gathered.set(displayName, merged(held, gathered.get(displayName), meta, flags));
  }

  const resolved = [...gathered.values()];
  if (header.length === 0) return resolved;
  const position = ({ name }: VariableRecord) => positions.get(name) ?? -2;
  return resolved.sort((a, b) => position(a) - position(b));
};

/**
 * Whether a variable that was used until now is more than its value: a text that is cut and put in elsewhere must find
 * its script, its table or its sum again.
 */
const holdsSettings = ({ kind, inUse, config }: VariableRecord): boolean =>
  inUse && kindsOfSettings.includes(kind ?? '') && !isEqual(config, defaultConfigForKind(kind));

const kindsOfSettings: readonly string[] = [
  KIND_PREFIX_KV,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_CALC,
  KIND_PREFIX_LIST,
];

/** The kind follows the reference met first; `earlier` is what that one made. */
const merged = (
  known: VariableRecord,
  earlier: VariableRecord | undefined,
  meta: VariableMeta,
  flags: Pick<VariableRecord, 'inUse' | 'dataBacked'>,
): VariableRecord => {
  // Also named without its kind, it keeps what its kind begins with.
  const config = { ...meta.defaultConfig, ...(earlier ?? known).config };
  if (!earlier) return { ...known, ...flags, kind: meta.kind, config };
  // A column gives its kind back to a variable that lost it while the data was not there yet.
  const kind = earlier.kind ?? known.kind ?? (earlier.inUse ? null : meta.kind);
  const inUse = earlier.inUse || flags.inUse;
  const dataBacked = earlier.dataBacked || flags.dataBacked;
  return { ...known, inUse, dataBacked, kind, config };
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
