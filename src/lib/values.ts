/** A map from text keys to plain values, such as an object's settings. Never changed in place. */
// biome-ignore lint/suspicious/noExplicitAny: settings hold values of many kinds, which their readers know
export type Values = Readonly<Record<string, any>>;

const isPlainObject = (value: object): value is Record<string, unknown> => {
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
};

/** Equality by value of records, lists, maps and byte arrays; ordered maps must also agree in their order. */
export const isEqual = (a: unknown, b: unknown): boolean => {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false;
  if (Array.isArray(a)) {
    if (!Array.isArray(b) || a.length !== b.length) return false;
    for (let i = 0; i < a.length; i++) if (!isEqual(a[i], b[i])) return false;
    return true;
  }
  if (a instanceof Map) {
    if (!(b instanceof Map) || a.size !== b.size) return false;
    const others = b.entries();
    for (const [key, value] of a) {
      const [otherKey, otherValue] = others.next().value as [unknown, unknown];
      if (key !== otherKey || !isEqual(value, otherValue)) return false;
    }
    return true;
  }
  if (ArrayBuffer.isView(a)) {
    if (!ArrayBuffer.isView(b) || a.constructor !== b.constructor || a.byteLength !== b.byteLength)
      return false;
    const left = new Uint8Array(a.buffer, a.byteOffset, a.byteLength);
    const right = new Uint8Array(b.buffer, b.byteOffset, b.byteLength);
    for (let i = 0; i < left.length; i++) if (left[i] !== right[i]) return false;
    return true;
  }
  if (!isPlainObject(a) || !isPlainObject(b)) return false;
  const keys = Object.keys(a);
  if (keys.length !== Object.keys(b).length) return false;
  for (const key of keys) if (!Object.hasOwn(b, key) || !isEqual(a[key], b[key])) return false;
  return true;
};

/** The values with the changes in them, and in the maps among them. */
export const mergeDeeply = (values: Values, changes: Values): Values => {
  const merged = Object.entries(changes).map(([key, change]) => {
    const value = Object.hasOwn(values, key) ? values[key] : undefined;
    return [key, isMap(value) && isMap(change) ? mergeDeeply(value, change) : change];
  });
  return { ...values, ...Object.fromEntries(merged) };
};

const isMap = (value: unknown): value is Values =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
