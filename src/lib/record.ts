/** Builds records of one type: readonly objects with a fixed, ordered list of fields. */
export interface RecordType<T> {
  /** Keeps the record's own fields, gives missing ones their default and drops every other key. */
  (values?: Partial<T> | null): T;
  readonly defaults: T;
}

/** Defaults that are objects are shared by all records, which is safe because nothing changes in place. */
export const defineRecord = <T extends object>(defaults: T): RecordType<T> => {
  const fields = Object.keys(defaults) as (keyof T)[];
  const build = (values?: Partial<T> | null): T => {
    if (!values) return defaults;
    const record = {} as T;
    for (const field of fields) {
      const given = Object.hasOwn(values, field) ? values[field] : undefined;
      record[field] = given === undefined ? defaults[field] : (given as T[keyof T]);
    }
    return record;
  };
  return Object.assign(build, { defaults });
};
