export interface DefaultPrinter {
  readonly id: string;
  readonly name: string;
}

/** The default printer, which the settings keep as the JSON text of its record; null when there is none. */
export const storedDefaultPrinter = (setting: string | null): DefaultPrinter | null => {
  if (!setting) return null;
  try {
    const { id, name } = JSON.parse(setting) ?? {};
    return typeof id === 'string' ? { id, name: typeof name === 'string' ? name : '' } : null;
  } catch (error) {
    console.error('storedDefaultPrinter', error);
    return null;
  }
};

export const defaultPrinterId = (setting: string | null): string | null =>
  storedDefaultPrinter(setting)?.id ?? null;
