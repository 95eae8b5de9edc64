/*
 * Tracks PDF files dragged over an element and queues them for printing once dropped. The caller
 * spreads the returned handlers on the element and styles it by isDropping. Without a printer id,
 * drags are left to the browser.
 */
import { type DragEvent, useState } from 'react';
import type { Dispatch } from '../../model/store';
import { queuePDFFiles } from '../../printjobs/pdfJobs';

/**
 * Fits both dragged items and dropped files, as each has a MIME type.
 */
const isPdf = ({ type }: { type: string }): boolean => type === 'application/pdf';

/** Makes an element a place to drop PDF files on, which are then printed on the printer. */
export const usePdfDrop = (printerId: string | undefined, dispatch: Dispatch) => {
  const [isDropping, setDropping] = useState(false);
  const end = () => setDropping(false);

  const drop = (event: DragEvent) => {
    end();
    if (!printerId) return;
    // Comes before the filter, so the browser doesn't open a dropped file even when none is a PDF.
    event.preventDefault();
    const files = [...event.dataTransfer.files].filter(isPdf);
    if (files.length === 0) return;
    const pdfs = files.map((file) => ({
      name: file.name,
      // Reads a file's bytes only when called, not at the drop.
      read: async () => new Uint8Array(await file.arrayBuffer()),
    }));
    void dispatch(queuePDFFiles(pdfs, { printerId, showError: true }));
  };

  return {
    isDropping,
    onDragOver: (event: DragEvent) => {
      if (!printerId || ![...event.dataTransfer.items].some(isPdf)) return;
      // An element accepts a drop only if its dragover event is cancelled.
      event.preventDefault();
      event.dataTransfer.dropEffect = 'copy';
      setDropping(true);
    },
    onDragLeave: end,
    onDrop: drop,
  };
};
