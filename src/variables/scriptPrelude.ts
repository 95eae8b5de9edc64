/**
 * Runs inside the sandbox before a script: installs its globals and gives back what the host needs afterwards.
 * `call` is the only way out; it takes and gives plain values.
 */
export const SCRIPT_PRELUDE = `(call, contextText, rowCount) => {
  const { parse, stringify } = JSON;
  const { hasOwn } = Object;
  const { isArray } = Array;

  // Most scripts read one row of thousands, so rows are fetched when they are read.
  const lazyRows = () => {
    const rows = new Array(rowCount);
    let isComplete = false;
    let batch = 1;
    const fetchRows = (from, count) => {
      parse(call('rows', from, count)).forEach((row, offset) => {
        if (!hasOwn(rows, from + offset)) rows[from + offset] = row;
      });
    };
    const fetchRow = (key) => {
      if (isComplete || typeof key !== 'string' || hasOwn(rows, key) || !(key >= 0 && key < rowCount)) return;
      fetchRows(Math.floor(key), batch);
      batch *= 2;
    };
    const fetchAll = () => {
      if (!isComplete) fetchRows(0, rowCount);
      isComplete = true;
    };
    const before = (operation, fetch) => (target, key, ...rest) => {
      fetch(key);
      return operation(target, key, ...rest);
    };
    return new Proxy(rows, {
      get: before(Reflect.get, fetchRow),
      has: before(Reflect.has, fetchRow),
      getOwnPropertyDescriptor: before(Reflect.getOwnPropertyDescriptor, fetchRow),
      ownKeys: before(Reflect.ownKeys, fetchAll),
      defineProperty: before(Reflect.defineProperty, fetchAll),
      deleteProperty: before(Reflect.deleteProperty, fetchAll),
    });
  };

  const context = parse(contextText);
  const rows = rowCount === null ? null : lazyRows();
  if (rows) context.data = rows;

  // The host watches how long each search of a regular expression takes.
  const search = { number: 0, regexp: null, get pattern() { return String(search.regexp); } };
  let searches = 0;
  const { exec } = RegExp.prototype;
  RegExp.prototype.exec = function (text) {
    const outer = search.number;
    search.number = ++searches;
    search.regexp = this;
    try {
      return exec.call(this, text);
    } finally {
      search.number = outer;
    }
  };

  // The engine itself knows no locale.
  const localeText = (type, names, toNumber) => {
    for (const name of names) {
      type.prototype[name] = function (locales, options) {
        return call('localeText', type.name, name, toNumber(this), stringify([locales, options]));
      };
    }
  };
  localeText(Date, ['toLocaleString', 'toLocaleDateString', 'toLocaleTimeString'], (date) => date.getTime());
  localeText(Number, ['toLocaleString'], Number);

  Object.assign(globalThis, {
    context,
    console: { log: (...values) => call('log', values.map(String).join(' ')) },
    momentFormat: (date, pattern) => {
      if (date !== undefined && date !== null && typeof date !== 'string') {
        throw new TypeError('momentFormat needs a text as its date');
      }
      return call('formatDate', date, pattern);
    },
    fs: { existsSync: (path) => call('existsSync', String(path)) },
    stringReplaceAll: (input, pattern, replacement, flags = 'g') =>
      String(input).replace(new RegExp(pattern, flags.includes('g') ? flags : flags + 'g'), replacement),
  });

  // What JSON can't hold leaves as the text that it prints: NaN, a date, an error.
  const toPlain = function (key, value) {
    const original = this[key];
    if (typeof original === 'bigint' || (typeof original === 'number' && !isFinite(original))) return String(original);
    const hasOwnText =
      typeof original === 'object' && original !== null && !isArray(original) &&
      typeof original.toString === 'function' && original.toString !== Object.prototype.toString;
    return hasOwnText ? String(original) : value;
  };
  const withoutRows = ({ data, ...others }) => others;
  // A page can't work with what has no end. The context itself goes back, too.
  const mostLeft = 1e6 + 4 * contextText.length;
  const finish = (left, asText = (plain) => plain) => {
    const text = left?.result?.length > mostLeft ? null : stringify(rows && left?.data === rows ? withoutRows(left) : left, asText(toPlain));
    if (text === null || text?.length > mostLeft) throw new InternalError('context.result is too long');
    return text;
  };
  return { search, finish };
}`;

/** For `finish`, where something holds itself and would have no end. Each label would wait for this to be compiled. */
export const SCRIPT_WITH_ENDS = `(toPlain) => {
  const around = [];
  return function (key, value) {
    const plain = toPlain.call(this, key, value);
    while (around.length > 0 && around.at(-1) !== this) around.pop();
    if (around.includes(plain)) return '[Circular]';
    if (typeof plain === 'object') around.push(plain);
    return plain;
  };
}`;
