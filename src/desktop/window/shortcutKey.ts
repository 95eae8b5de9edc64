/**
 * A key as shortcuts name it, in lower case. Keyboards for other scripts than the Latin one write letters of their own:
 * there the system's number of the key tells which letter is meant. What the browser fills in itself has no key.
 */
export const shortcutKey = ({ key = '', keyCode }: Pick<KeyboardEvent, 'key' | 'keyCode'>): string => {
  const isLetter = key.length === 1 && keyCode >= 65 && keyCode <= 90;
  return (isLetter ? String.fromCharCode(keyCode) : key).toLowerCase();
};
