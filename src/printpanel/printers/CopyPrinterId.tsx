/*
 * Shows a button that puts a printer's ID on the clipboard and then confirms it in a message box;
 * the ID can also be read in the popup.
 */
import { Button } from '@mantine/core';
import { Copy } from 'lucide-react';
import { writeClipboardText } from '../../desktop/window/clipboard';
import { request } from '../../messages/window/messages';
import { OrvPopper } from '../../widgets/OrvPopper';

/** Copies the name by which print commands of other programs address a printer. */
export const CopyPrinterId = ({ id }: { id: string }) => {
  const copy = async () => {
    // Awaited first, so that a failed write ends here and nothing is reported as copied.
    await writeClipboardText(id);
    await request('messageBox', { type: 'info', message: `Copied printer ID: ${id}`, buttons: ['OK'] });
  };
  return (
    <OrvPopper position="bottom center" content={id}>
      <Button variant="default" fullWidth leftSection={<Copy />} onClick={copy}>
        Copy Printer ID
      </Button>
    </OrvPopper>
  );
};
