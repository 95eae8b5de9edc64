/*
 * Brings console calls, exceptions and the browser's own log entries into one shape, a level and a
 * text.
 */
import type { Protocol } from 'devtools-protocol/types/protocol';

/** One line of a page's console. */
export interface ConsoleLine {
  readonly level: 'error' | 'warn' | 'info' | 'debug';
  readonly text: string;
}

/**
 * Serves the types of console calls and the levels of log entries alike; what isn't listed, such
 * as `log`, becomes `info`.
 */
const levels: Readonly<Record<string, ConsoleLine['level']>> = {
  error: 'error',
  assert: 'error',
  warning: 'warn',
  debug: 'debug',
  verbose: 'debug',
};

export const consoleLine = (event: Protocol.Runtime.ConsoleAPICalledEvent): ConsoleLine => ({
  level: levels[event.type] ?? 'info',
  text: event.args.map(valueText).join(' '),
});

export const exceptionLine = ({ exceptionDetails }: Protocol.Runtime.ExceptionThrownEvent): ConsoleLine => ({
  level: 'error',
  text: `${exceptionDetails.text} ${exceptionDetails.exception ? valueText(exceptionDetails.exception) : ''}`,
});

export const browserLine = ({ entry }: Protocol.Log.EntryAddedEvent): ConsoleLine => ({
  level: levels[entry.level] ?? 'info',
  // What follows the "?" is what the page asked with.
  text: entry.url ? `${entry.text} (${entry.url.split('?', 1)[0]})` : entry.text,
});

/**
 * Strings stay without quotes, and objects show their description. `undefined` comes with neither
 * value nor description, so `String` supplies the word.
 */
const valueText = ({ type, value, description }: Protocol.Runtime.RemoteObject): string =>
  type === 'string' ? value : (description ?? String(value));
