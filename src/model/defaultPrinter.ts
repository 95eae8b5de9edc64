/** Id of the default printer, which the settings keep as the JSON text of its record; null when there is none. */
export const defaultPrinterId = (setting: string | null): string | null => {
  if (!setting) return null;
  try {
    const id = JSON.parse(setting)?.id;
    return typeof id === 'string' ? id : null;
  } catch (error) {
    console.error('defaultPrinterId', error);
    return null;
  }
};
