import { createContext, useContext, useLayoutEffect, useRef } from 'react';

interface Popup {
  /** In whose trigger or content it stands. */
  readonly around: Popup | null;
  close(): void;
}

/** The popup in which something stands, or to whose trigger it belongs. */
export const PopupAround = createContext<Popup | null>(null);

const shown = new Set<Popup>();

const isIn = (popup: Popup, other: Popup): boolean =>
  popup.around !== null && (popup.around === other || isIn(popup.around, other));

/** Of popups that don't belong together only the newest stays open: the pointer and the focus each open one. */
export const useNewestPopup = (isShown: boolean, close: () => void): Popup => {
  const around = useContext(PopupAround);
  const popup = useRef<Popup>({ around, close }).current;
  popup.close = close;
  useLayoutEffect(() => {
    if (!isShown) return;
    for (const other of shown) if (!isIn(popup, other) && !isIn(other, popup)) other.close();
    shown.add(popup);
    return () => void shown.delete(popup);
  }, [isShown, popup]);
  return popup;
};
