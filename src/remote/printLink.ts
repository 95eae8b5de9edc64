import { type CommandPayload, normalizePrintPayload } from './command';
import { readVariables } from './givenVariables';
import { quotedRuns } from './quotedRuns';
import { checkAddress } from './receivedText';

export const PrintURLPrefix = 'tavrel://print';
export const BatchURLPrefix = 'tavrel://batch';

/**
 * The command of a print link; null, with the reason in the log, when it can't be read. Fails for letters of another
 * character set.
 */
export const ParseURLToPayload = (link: string): CommandPayload | null => {
  checkAddress(link);
  let url: URL;
  try {
    url = new URL(EncodeRJSONURL(link));
  } catch {
    console.error('ParseURLToPayload: not a URL');
    return null;
  }
  try {
    const { command, ...fields } = queryValues(url.search.slice(1));
    if (command !== undefined) console.warn('unsupported command in URL');
    if (Array.isArray(fields.variables)) throw new Error('the variables are given twice');
    const variables = readVariables(fields.variables);
    return {
      command: url.hostname,
      ...normalizePrintPayload({ ...fields, ...(variables && { variables }) }),
    };
  } catch (error) {
    console.error(`ParseURLToPayload: ${(error as Error).message}`);
    return null;
  }
};

/** Protects what stands in quotes, so that "&", "=", "#", "+" and blanks in a value don't end it. */
const EncodeRJSONURL = (link: string): string => {
  let protectedLink = '';
  let from = 0;
  for (const [start, end] of quotedRuns(link)) {
    protectedLink += link.slice(from, start) + protectedRun(link.slice(start, end));
    from = end;
  }
  return protectedLink + link.slice(from);
};

const protectedRun = (run: string): string => {
  let text = run;
  try {
    text = decodeURIComponent(run);
  } catch (error) {
    console.error(`EncodeRJSONURL: ${(error as Error).message}`);
  }
  // Callers may write "\&" for an ampersand; after another backslash it is none of theirs.
  text = text.replace(/\\(.)/gs, (pair, escaped) => (escaped === '&' ? '&' : pair));
  try {
    return encodeURIComponent(text);
  } catch {
    return text;
  }
};

/** Repeated keys give a list, a key without "=" gives null, the words true and false are booleans. */
const queryValues = (query: string): Record<string, unknown> => {
  const lists = new Map<string, unknown[]>();
  for (const pair of query.split('&').filter(Boolean)) {
    const [entry] = new URLSearchParams(pair);
    if (!entry) throw new Error(`no field: ${pair}`);
    const [key, text] = entry;
    const value = pair.includes('=') ? readBoolean(text) : null;
    const list = lists.get(key);
    if (list) list.push(value);
    else lists.set(key, [value]);
  }
  return Object.fromEntries([...lists].map(([key, list]) => [key, list.length > 1 ? list : list[0]]));
};

const readBoolean = (text: string): string | boolean =>
  text === 'true' || text === 'false' ? text === 'true' : text;
