import JSON5 from 'json5';
import { withWrittenNumbers } from './writtenNumbers';

/** Reads JSON as people type it, with or without the outer braces: NAME:'Ann',QTY:2. Null when it is none. */
export const parseRelaxedJson = (given: string | null | undefined): unknown => {
  if (given === null || given === undefined) return null;
  const text = withWrittenNumbers(given);
  // Strict JSON is what most programs send, and a value may be a whole picture: its own reader is much faster.
  for (const read of [() => JSON.parse(text), () => JSON5.parse(text), () => JSON5.parse(`{${text}}`)]) {
    try {
      return read();
    } catch {
      // The next reading, or none.
    }
  }
  return null;
};

/** A value in single quotes, as the relaxed form has it; an empty one gives no text unless it is a key. */
export const toSingleQuotedRJSONToken = (value: unknown, { isKey = false } = {}): string => {
  const text = String(value ?? '');
  return text === '' && !isKey ? '' : `'${text.replaceAll("'", "\\'")}'`;
};
