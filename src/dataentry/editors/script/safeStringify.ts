/** A value as JSON, whatever it is; what was written once already is only named. No text for what has no JSON. */
export const safeStringify = (value: unknown, indent?: number): string | undefined => {
  const written = new WeakSet<object>();
  try {
    return JSON.stringify(
      value,
      (_key, part) => {
        if (typeof part !== 'object' || part === null) return part;
        if (written.has(part)) return '[Circular]';
        written.add(part);
        return part;
      },
      indent,
    );
  } catch {
    return '[Unserializable]';
  }
};
