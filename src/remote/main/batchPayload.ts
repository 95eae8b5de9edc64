import { checkNesting, readText } from '../receivedText';
import { withWrittenNumbers } from '../writtenNumbers';

/** The list of commands in a batch, which travels as Base64 of its JSON text. */
export const base64Payload = (payload: string): readonly unknown[] => {
  const list = decodedPayload(payload);
  if (list === null) throw new Error('payload missing');
  if (!Array.isArray(list)) throw new Error('payload must be array');
  return list;
};

export const decodedPayload = (payload: string): unknown => {
  try {
    // In an address a plus stands for a blank.
    const bytes = Buffer.from(payload.replaceAll(' ', '+'), 'base64');
    return checkNesting(JSON.parse(withWrittenNumbers(readText(bytes, 'Send it as UTF-8.'))));
  } catch (error) {
    console.error(`base64Payload: ${(error as Error).message}`);
    throw error;
  }
};
