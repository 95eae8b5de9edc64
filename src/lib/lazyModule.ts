/** A large module that is loaded when it is first needed and from then on used without waiting. */
export interface LazyModule<T> {
  /** Settles at once when the module is there; after a failure the next call tries again. */
  load(): Promise<T>;
  /** The loaded module; fails when nobody has loaded it. */
  get(): T;
}

export const lazyModule = <T>(name: string, load: () => Promise<T>): LazyModule<T> => {
  let module: T | undefined;
  let loading: Promise<T> | undefined;
  const start = async () => {
    try {
      module = await load();
      return module;
    } catch (error) {
      loading = undefined;
      throw error;
    }
  };
  return {
    load: () => {
      loading ??= start();
      return loading;
    },
    get: () => {
      if (module === undefined) throw new Error(`Used before it was loaded: ${name}`);
      return module;
    },
  };
};
