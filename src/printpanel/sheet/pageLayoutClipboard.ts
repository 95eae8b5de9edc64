/*
 * Copies the sheet and label measures of a design to the clipboard as a URL, and applies such a
 * URL to the open design. Pasting reverses the steps of copying: it takes the payload out of the
 * URL, decodes it and updates the design. A step without a result ends the paste with its own
 * error box, so the design is touched only after decoding has succeeded.
 */
import { updateLabelPrinterConfigWithSheetLabelAsync } from '../../actions/label/label';
import { showErrorBox } from '../../actions/window/windowDialogs';
import { readClipboardText, writeClipboardText } from '../../desktop/window/clipboard';
import { SUPPORT_EMAIL } from '../../lib/identity';
import { request } from '../../messages/window/messages';
import {
  decodePayload,
  embedSheetPayloadInURL,
  encodePayload,
  parseSheetPayloadFromURL,
} from '../../model/sheets';
import type { AppThunk } from '../../model/store';
import { storePendingChanges } from '../../widgets/form/forms';
import { printValues } from '../printValues';

// A page layout travels from design to design as a link on the clipboard.

export const onCopyClick = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  // Awaited before the state is read, so that what it stores is part of the copied layout.
  await dispatch(storePendingChanges());
  const { sheet, label } = printValues(getState());
  await writeClipboardText(embedSheetPayloadInURL(encodePayload({ sheet, label })));
  await showInfo('Page Layout Copied', 'Page Layout has been copied as a URL.');
};

export const onPasteClick = (): AppThunk<Promise<void>> => async (dispatch) => {
  // Null means that the text holds no payload; one that is found but can't be decoded gets the
  // second error box below.
  const payload = parseSheetPayloadFromURL(await readClipboardText());
  if (payload === null)
    return showErrorBox(
      'No Page Layout Available',
      'The clipboard does not contain a Page Layout. You must first copy the link to your clipboard.',
    );
  const layout = decodePayload(payload);
  if (!layout)
    return showErrorBox(
      'No Page Layout Available',
      `The clipboard does not contain a Page Layout. Please report this link to ${SUPPORT_EMAIL} for analysis.`,
    );
  console.log(JSON.stringify(layout));
  // The update reports by its result whether it took place, so the message of success has to wait
  // for it.
  if (!(await dispatch(updateLabelPrinterConfigWithSheetLabelAsync(layout))))
    return showErrorBox('Page Layout Not Applied', 'The design is busy printing. Please try again.');
  await showInfo('Page Layout Applied', 'The copied Page Layout has been applied to this document.');
};

const showInfo = (title: string, message: string) =>
  request('messageBox', { type: 'info', title, message, buttons: ['OK'], defaultId: 0 });
