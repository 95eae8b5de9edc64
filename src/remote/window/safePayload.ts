import { convertTruthyShowHideStringToBoolean } from '../../lib/booleanWords';
import { clearNumbers } from '../../lib/readNumber';
import type { VariableRecord } from '../../model/records';
import { variableMetaForCompoundName } from '../../model/references';
import { KIND_PREFIX_CALC, KIND_PREFIX_SYS } from '../../model/variableKinds';
import type { CommandPayload } from '../command';

/** Texts by variable name, for one label. A number that is another one to half of Europe as a text, such as 1.234, stays one. */
type LabelValues = Readonly<Record<string, string | number>>;

/** A command whose every field is what it should be. */
export interface SafeCommandPayload {
  readonly requestRef?: string;
  readonly command: string;
  /** Empty for the one that the window has selected. */
  readonly printer: string;
  /** A text refers to a variable. */
  readonly copies: number | string;
  readonly sets: number | string;
  readonly variables: LabelValues | readonly LabelValues[];
  readonly rows: string | null;
  readonly skip: number;
  readonly rotate: boolean | null;
  readonly ignoreWarnings: boolean | null;
  readonly reloadData: boolean;
  readonly tuneX: number;
  readonly tuneY: number;
  readonly isForeign: boolean;
  readonly wantsPicture: boolean;
  /** What is wrong with its variables. */
  readonly warnings: readonly string[];
}

/** Finds the variable that a program means by the title of its column. */
type NameOfTitle = (title: string) => string | undefined;

/** Reads a command and checks its variables against those of the design. */
export const safePayload = (
  command: CommandPayload | null,
  designVariables: readonly VariableRecord[],
  nameOfTitle: NameOfTitle = () => undefined,
): SafeCommandPayload => {
  if (command === null) throw new Error('null payload');
  const warnings: string[] = [];
  const check = (values: unknown) => checkedValues(values, designVariables, nameOfTitle, warnings);
  const { requestRef, variables } = command;
  const rows = rowsOf(command.rows);
  // The design's own labels would print in their place.
  if (Array.isArray(variables) && variables.length === 0 && !rows)
    throw new Error('The list of variables is empty: there is no label to print.');
  return {
    requestRef: textOr(requestRef, undefined),
    command: textOr(command.command, '') || 'print',
    printer: textOr(command.printer, 'preview'),
    copies: amountOf('copies', command.copies),
    sets: amountOf('sets', command.sets),
    variables: Array.isArray(variables) ? variables.map(check) : check(variables),
    rows,
    skip: typeof command.skip === 'number' ? command.skip : (leadingInteger(command.skip) ?? 0),
    rotate: switchOf(command.rotate),
    ignoreWarnings: switchOf(command.ignoreWarnings),
    reloadData: Boolean(command.reloadData),
    tuneX: leadingInteger(command.tuneX) ?? 0,
    tuneY: leadingInteger(command.tuneY) ?? 0,
    isForeign: command.isForeign ?? false,
    wantsPicture: command.wantsPicture ?? false,
    warnings,
  };
};

const checkedValues = (
  values: unknown,
  designVariables: readonly VariableRecord[],
  nameOfTitle: NameOfTitle,
  warnings: string[],
): LabelValues => {
  if (typeof values !== 'object' || values === null) return {};
  const checked = new Map<string, string | number>();
  for (const [key, value] of Object.entries(values)) {
    const written = variableMetaForCompoundName(key.toUpperCase())?.displayName ?? '';
    const isKnown = designVariables.some((candidate) => candidate.name === written);
    const name = isKnown ? written : (nameOfTitle(key) ?? written);
    const variable = designVariables.find((candidate) => candidate.name === name);
    if (!variable) {
      warnings.push(`variable '${name}' not found in design`);
      continue;
    }
    const { kind } = variable;
    if (kind === KIND_PREFIX_CALC || kind === KIND_PREFIX_SYS)
      warnings.push(`variable '${name}' is dynamic ${kind} and automatically generated`);
    if (value === null) continue;
    const text = String(value);
    checked.set(name, typeof value === 'number' && clearNumbers(text) !== text ? value : text);
  }
  return Object.fromEntries(checked);
};

const textOr = <T>(value: unknown, otherwise: T): string | T =>
  typeof value === 'string' ? value : otherwise;

/** A list may come as one; nothing else stands for rows, and without any the shown one would print. */
const rowsOf = (rows: unknown): string | null => {
  if (rows === undefined || rows === null) return null;
  if (typeof rows === 'object' && !Array.isArray(rows)) throw new Error('rows must be a text');
  return String(rows);
};

/** The whole number that a value begins with. */
const leadingInteger = (value: unknown): number | null => {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? null : number;
};

const amountOf = (name: string, value: unknown): number | string => {
  if (!value) return 1;
  // The print reads all others as the design's language does, such as "1.200", and refuses half a label.
  if (typeof value === 'number' && !Number.isInteger(value)) return value;
  if (!/^\s*[+-]?\d+\s*$/.test(String(value))) return String(value);
  const number = Number(value);
  if (number < 0) throw new Error(`${name} must not be negative`);
  return number || 1;
};

const switchOf = (value: unknown): boolean | null =>
  value ? convertTruthyShowHideStringToBoolean(value) : null;
