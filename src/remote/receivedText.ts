// What other programs send is read as it was meant, or refused: a wrong character set prints as "M�ller".

/** The text that the bytes hold, in UTF-8 where neither the sender nor a mark at their beginning says otherwise. */
export const readText = (bytes: Uint8Array, wayToMend: string, declared?: string): string => {
  const characterSet = declared ?? markedCharacterSet(bytes);
  try {
    const decoder = new TextDecoder(characterSet, { fatal: true });
    // In one piece, Node decodes windows-1252 as Latin-1, which has no euro sign.
    return decoder.decode(bytes, { stream: true }) + decoder.decode();
  } catch {
    throw new Error(`The text can not be read as ${characterSet.toUpperCase()}. ${wayToMend}`);
  }
};

const markedCharacterSet = ([first, second]: Uint8Array): string => {
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  return first === 0xfe && second === 0xff ? 'utf-16be' : 'utf-8';
};

export const ADDRESS_FAULT =
  'The address can not be read: its letters must be written as UTF-8, such as %C3%BC for "ü", and "%" as %25.';

/** Fails for an address with letters of another character set, such as %FC. */
export const checkAddress = (address: string): void => {
  for (const [letters] of address.matchAll(/(?:%[\da-f]{2})+/gi)) {
    try {
      decodeURIComponent(letters);
    } catch {
      throw new Error(ADDRESS_FAULT);
    }
  }
};

/** More than any command has: a list of commands, each with a list of labels. */
const MOST_LEVELS = 10;

/** Fails for what is nested so deeply that nothing could work with it. */
export const checkNesting = <T>(value: T, levels = MOST_LEVELS): T => {
  if (levels === 0) throw new Error('The command is nested too deeply.');
  if (typeof value === 'object' && value !== null)
    for (const part of Object.values(value)) checkNesting(part, levels - 1);
  return value;
};
