/*
 * Listens on the whole window during a drag and shows the hint while at least one dragged item is
 * an image or a PDF file.
 */
import { useEffect, useState } from 'react';
import styles from './LabelPane.module.css';

const isPicture = ({ kind, type }: DataTransferItem): boolean =>
  kind === 'file' && (type.startsWith('image/') || type === 'application/pdf');

/** Says that the label takes the pictures that are dragged over the window. */
export const DropHint = () => {
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    const listening = new AbortController();
    // Capturing lets the hint follow even where an element stops the event; the signal removes all
    // three listeners at once.
    const options = { signal: listening.signal, capture: true };
    const over = ({ dataTransfer }: DragEvent) => setOver([...(dataTransfer?.items ?? [])].some(isPicture));
    // Moving between elements names the next one as related target; null means the drag has left
    // the window.
    const leave = ({ relatedTarget }: DragEvent) => relatedTarget === null && setOver(false);
    addEventListener('dragenter', over, options);
    addEventListener('dragleave', leave, options);
    addEventListener('drop', () => setOver(false), options);
    return () => listening.abort();
  }, []);
  return isOver && <div className={styles.drop}>Drop Image or PDF</div>;
};
