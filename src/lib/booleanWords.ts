// The words by which users and other programs say yes and no.

export const truthyStrings = ['true', 'yes', 'on'];
export const falseyStrings = ['false', 'no', 'off'];

/** Any text but an empty one and a word for no counts as yes. */
export const convertTruthyShowHideStringToBoolean = (value: unknown): boolean => {
  if (typeof value !== 'string') return !!value;
  const word = value.trim().toLowerCase();
  return word !== '' && !falseyStrings.includes(word);
};
