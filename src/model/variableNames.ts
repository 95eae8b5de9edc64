import { oneVariableFromString, variableMetaForCompoundName } from './references';
import { KIND_PREFIX_SYS } from './variableKinds';

// How typed text and the column titles of data files become names of variables.

/** A variable's name or the empty text; letters keep their case and inner colons stay. */
export const variablize = (text: string): string => {
  if (/^[0-9]/.test(text)) return '';
  const name = text
    .replace(/[^\0-\x7f]/g, '')
    .replaceAll('\r\n', '')
    .replace(/[\n?=]/g, '')
    .replace(/[!-/;<>@[-`{-~]/g, ' ')
    .trim()
    .replace(/\s+/g, '_')
    .replace(/_+/g, '_')
    .replace(/^:/, '')
    .replace(/:$/, '')
    .replace(/_$/, '')
    .replace(/^_/, '')
    .replaceAll('\b', '');
  return /[^0-9]/.test(name) ? name : '';
};

/** The name to show while it is typed: a blank at its end becomes "_", so that typing can go on. */
export const sanitizeVariableInput = (text: string | null | undefined): string => {
  if (!text) return '';
  const typed = text.toUpperCase().replaceAll(':', '');
  return variablize(typed) + (/[_ ]$/.test(typed) ? '_' : '');
};

/** Keeps the prefix when it is a known kind; any other colon becomes "_". */
export const variablizeConstrainedKnownKinds = (text: string): string => {
  if (text.startsWith(`${KIND_PREFIX_SYS}:$`)) return text;
  const name = variablize(text);
  return variableMetaForCompoundName(name)?.kind ? name : name.replaceAll(':', '_').replaceAll('__', '_');
};

/** The compound name that a data column fills, if its title gives one. */
export const strictVariableFromString = (title: string): string | null =>
  oneVariableFromString(`{${variablizeConstrainedKnownKinds(title).toUpperCase()}}`);

/** The column that is meant by a title in plain letters, such as "Serial No." for SERIAL_NO. */
export const columnOfPlainTitle = (title: string, columns: readonly string[]): string | undefined => {
  const meant = strictVariableFromString(title);
  return columns.find((name) => name === meant);
};
