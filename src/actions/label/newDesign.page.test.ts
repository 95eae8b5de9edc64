/*
 * Opens a design page, sends the default changes of a user whose settings turn the ruler on, and
 * expects the ruler's canvas to hold objects afterwards.
 */
import { expect, test } from 'vitest';
import { SettingsRecord } from '../../model/records';
import { getStore } from '../../model/store';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { openDesignPage } from '../../render/testing/designPage';
import { selectDesignTab } from '../window/tabs';
import { updateLabelConfigVars } from './label';
import { defaultChanges } from './newDesign';

test('a new label shows the ruler that its user has set', async () => {
  openDesignPage();
  const { dispatch, getState } = getStore({ frozen: true });
  dispatch(selectDesignTab());
  const settings = SettingsRecord({ rulerEnabled: true });
  // The update is awaited because the ruler's canvas is read straight after it.
  await dispatch(
    updateLabelConfigVars(defaultChanges(getState().labelConfig, settings), { byPrinter: true }),
  );
  expect(LabelSizeShapeHandler.getInstance().rulerCanvas.getObjects()).not.toEqual([]);
});
