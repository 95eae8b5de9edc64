import type { Values } from '../lib/values';
import type { VariableRecord } from './records';
import {
  defaultConfigForKind,
  KnownVariableKindsMap,
  VariableKinds,
  variableSampleDataForKind,
} from './variableKinds';

// A label's text refers to a variable by its compound name between braces: {NAME}, {KIND:NAME}, {TV:$NAME}.

export const VariableRegex = /\{([A-Z][A-Z0-9_]*:?(?:[A-Z][A-Z0-9_]*)?)\}/g;
export const SystemVariableRegex = /\{(TV:\$?[A-Z][A-Z0-9_]*)\}/g;

export interface VariableMeta {
  readonly compoundName: string;
  readonly displayName: string;
  readonly kind: string | null;
  readonly icon: string | null;
  readonly defaultConfig: Values;
  readonly sampleData: string;
}

/** Values by compound name. */
export type VariableValues = Values;

export const variableRecordToCompoundName = ({
  kind,
  name,
}: Pick<VariableRecord, 'kind' | 'name'>): string => (kind ? `${kind}:${name}` : name);

/** The variable that a column's title or a setting means, which may leave out its kind. */
export const variableMeantBy = (
  name: string,
  variables: readonly VariableRecord[],
): VariableRecord | undefined =>
  variables.find((variable) => variable.name === name || variableRecordToCompoundName(variable) === name);

/** A variable's own name, without the kinds before it. */
export const displayNameOf = (compoundName: string): string =>
  compoundName.slice(compoundName.lastIndexOf(':') + 1);

/** How a text refers to a variable. */
export const referenceTo = (variable: Pick<VariableRecord, 'kind' | 'name'>): string =>
  `{${variableRecordToCompoundName(variable)}}`;

export const variableRecordToMeta = (variable: VariableRecord): VariableMeta | null =>
  variableMetaForCompoundName(variableRecordToCompoundName(variable));

export const variableMetaForCompoundName = (compoundName: string | null | undefined): VariableMeta | null => {
  if (!compoundName) return null;
  const colon = compoundName.indexOf(':');
  const prefix = colon < 0 ? '' : compoundName.slice(0, colon);
  const isKind = prefix !== '' && KnownVariableKindsMap.has(prefix);
  return {
    compoundName,
    displayName: displayNameOf(compoundName),
    kind: isKind ? prefix : null,
    icon: isKind ? VariableKinds.find(({ key }) => key === prefix)!.metaIcon : null,
    defaultConfig: defaultConfigForKind(prefix),
    sampleData: variableSampleDataForKind(prefix),
  };
};

/** Raw values by compound name; a later variable of the same name wins. */
export const variableRecordsToSimpleJS = (variables: readonly VariableRecord[]): VariableValues =>
  Object.fromEntries(variables.map((variable) => [variableRecordToCompoundName(variable), variable.value]));

/** The compound names that a text refers to, as often as it does; system counters last. */
export const variableNamesFromString = (text: unknown): string[] => {
  if (typeof text !== 'string' || !text.includes('{')) return [];
  return [VariableRegex, SystemVariableRegex].flatMap((pattern) =>
    Array.from(text.matchAll(pattern), (match) => match[1]!),
  );
};

/** Tells a reference in a number field from a number. */
export const oneVariableFromString = (text: unknown): string | null => {
  const names = variableNamesFromString(text);
  return names.length === 1 ? names[0]! : null;
};

/** Each name replaces one occurrence, so `names` repeats a name that the text repeats. */
export const replaceVariablesWithMatches = (
  text: string,
  values: VariableValues,
  names: readonly string[],
  replaceNewlines = true,
): string => {
  if (typeof values !== 'object' || values === null) {
    console.warn('replaceVariablesWithMatches: the values are no map');
    return text;
  }
  const given = (name: string): string => {
    const value = Object.hasOwn(values, name) ? String(values[name] ?? '') : '';
    return replaceNewlines ? value.replaceAll('\\n', '\n') : value;
  };
  /** A value may hold a reference itself, which the names behind its own one fill in. */
  const filled = (at: number): string =>
    names
      .slice(at + 1)
      .reduce(
        (value, name) => (value.includes('{') ? value.replace(`{${name}}`, () => given(name)) : value),
        given(names[at]!),
      );
  // Each place of the text gets its own value, also where another value names it: a customer's note may say "{CITY}".
  const left: (string | null)[] = [...names];
  return text.replace(/\{([^{}]+)\}/g, (reference, name) => {
    const at = left.indexOf(name);
    if (at < 0) return reference;
    left[at] = null;
    return filled(at);
  });
};

export const resolveVariableString = (text: string, values: VariableValues | null | undefined): string => {
  if (!values) return text;
  const names = variableNamesFromString(text);
  return names.length === 0 ? text : replaceVariablesWithMatches(text, values, names);
};
