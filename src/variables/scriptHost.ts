/** What scripts may learn of the computer. A page and Node each have their own way to it. */
export interface ScriptHost {
  existsSync(path: string): boolean;
  readonly computerName: string;
}

let host: ScriptHost | undefined;

/** Called once when a process starts. */
export const setScriptHost = (given: ScriptHost): void => {
  host = given;
};

export const scriptHost = (): ScriptHost => {
  if (!host) throw new Error('No script host was set');
  return host;
};
