import { DEFAULT_TEXT } from '../render/text/newText';

/** A field's text with a variable's reference behind it. */
export const appendVariable = (text: string | null | undefined, reference: string): string => {
  const kept = (text ?? '').replace(/\\ +$/, '');
  if (kept === '' || /[\n ]$/.test(kept)) return kept + reference;
  // Nobody has written into a new text yet.
  return text === DEFAULT_TEXT ? reference : `${kept} ${reference}`;
};
