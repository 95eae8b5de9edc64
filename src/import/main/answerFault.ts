import { open } from 'node:fs/promises';
import { NO_DATA_FILE } from '../sharedLink';

/** Pages that spreadsheets save begin with long lists of styles. */
const BEGINNING = 1024 * 1024;

/**
 * Why a downloaded file holds no data; null when it may. Who isn't signed in gets a web page, and the server calls that
 * a success.
 */
export const answerFault = async (path: string, name: string): Promise<string | null> => {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(BEGINNING), 0, BEGINNING, 0);
    return faultIn(buffer.toString('utf8', 0, bytesRead), name);
  } finally {
    await file.close();
  }
};

const faultIn = (text: string, name: string): string | null => {
  if (/^\s*[[{]\s*["{]/.test(text) || text.startsWith('%PDF')) return `${NO_DATA_FILE}.`;
  if (!/^\s*(?:<\?xml[^>]*>\s*|<!--.*?-->\s*)*<(?:!doctype html|html|head|title|body|script)\b/is.test(text))
    return null;
  // Shops save tables so, under the name of a workbook.
  const isTable =
    /\.xls\w?$/i.test(name) && /<table\b/i.test(text) && !/<(?:form|input|script)\b/i.test(text);
  if (isTable) return null;
  const [, title = ''] = /<title[^>]*>([^<]*)/i.exec(text) ?? [];
  const page = title.trim() ? `the web page "${title.trim().slice(0, 100)}"` : 'a web page';
  return `${NO_DATA_FILE} but ${page}. Please check that everybody who has the link may read the file.`;
};
