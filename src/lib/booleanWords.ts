const NO = /^(?:false|no|off)?$/i;

/** Any text but an empty one and a word for no counts as yes. */
export const convertTruthyShowHideStringToBoolean = (value: unknown): boolean =>
  typeof value === 'string' ? !NO.test(value.trim()) : !!value;
