import type { CommandPayload } from '../command';
import { parseRelaxedJson } from '../relaxedJson';

const MOST = 9999;
/** How far a command may move the print, in dots. */
const MOST_TUNE = 500;

/** The known fields of an HTTP request, each checked by its own rule; fails with the text of the reply. */
export const validatePrintPayload = (
  fields: unknown,
  defaults: { printer?: string } = {},
): CommandPayload => {
  if (fields === null) throw new Error('null');
  if (typeof fields !== 'object') throw new Error('must be object');
  const payload = fields as CommandPayload;
  const { design } = payload;
  if (typeof design !== 'string' || !design) throw new Error('design missing');
  if (Boolean(payload.variables) === Boolean(payload.rows))
    throw new Error('variables (RJSON) OR rows required');
  const rows = payload.rows ? String(payload.rows).trim() : payload.rows;
  return {
    requestRef: payload.requestRef,
    design: design.trim(),
    variables: readValues(payload.variables),
    rows,
    skip: rows && payload.skip ? wholeNumber('skip', payload.skip) : payload.skip,
    rotate: readSwitch(payload.rotate),
    ignoreWarnings: readSwitch(payload.ignoreWarnings),
    reloadData: readSwitch(payload.reloadData) ?? false,
    printer: payload.printer ?? defaults.printer,
    window: payload.window,
    copies: readCopies(payload.copies ?? 1),
    tuneX: readTune('tuneX', payload.tuneX),
    tuneY: readTune('tuneY', payload.tuneY),
  };
};

/** A text that can't be read stays one: whoever prints it says so. */
const readValues = (variables: unknown): unknown => {
  if (typeof variables !== 'string' || !variables) return variables;
  const text = variables.trim();
  return parseRelaxedJson(text) ?? text;
};

const wholeNumber = (name: string, value: unknown): number => {
  const number = /^[+-]?\d+$/.test(String(value)) ? Number(value) : 0;
  if (number < 1 || number > MOST) throw new Error(`${name} must be an integer between 1-${MOST}`);
  return number;
};

const readSwitch = (value: unknown): unknown =>
  typeof value === 'string' ? value.toLowerCase() === 'true' || value === '1' : value;

/** A text that is no whole number refers to a variable; the window resolves it. */
const readCopies = (copies: unknown): unknown => {
  if (!copies || typeof copies === 'number') return copies;
  if (typeof copies !== 'string') throw new Error('copies must be an integer or variable');
  return /^[+-]?\d+$/.test(copies) ? wholeNumber('copies', copies) : copies;
};

const readTune = (name: string, value: unknown): unknown => {
  if (!value) return value;
  const number = Number.parseInt(String(value), 10);
  if (Number.isNaN(number)) return undefined;
  if (Math.abs(number) > MOST_TUNE)
    throw new Error(`${name} must be an integer between -${MOST_TUNE} and ${MOST_TUNE}`);
  return number;
};
