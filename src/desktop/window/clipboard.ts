// The system clipboard. Paths of copied files come with the request `clipboardFilePaths`.

export const readClipboardText = (): Promise<string> => navigator.clipboard.readText();

/** An empty text clears the clipboard. */
export const writeClipboardText = (text: string): Promise<void> => navigator.clipboard.writeText(text);

/** The picture on the clipboard as a PNG data URL, or null when there is none. */
export const readClipboardPicture = async (): Promise<string | null> => {
  for (const item of await navigator.clipboard.read()) {
    if (item.types.includes('image/png')) return toDataUrl(await item.getType('image/png'));
  }
  return null;
};

const toDataUrl = (blob: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
