import { request } from '../../messages/window/messages';
import type { AppThunk } from '../../model/store';
import { save } from './save';

/** What became of the changes: the window may close unless they were kept. */
export type UnsavedAnswer = 'saved' | 'discarded' | 'kept';

const buttons = ['Save', 'Cancel', "Don't Save"] as const;

/** Asks what to do with unsaved changes. A save that was cancelled or failed keeps them. */
export const showUnsavedChangesDialog =
  (title = 'Save changes?'): AppThunk<Promise<UnsavedAnswer>> =>
  async (dispatch) => {
    const { response } = await request('messageBox', {
      type: 'question',
      title,
      message: 'There are unsaved changes.',
      buttons,
      defaultId: buttons.indexOf('Save'),
      cancelId: buttons.indexOf('Cancel'),
    });
    switch (buttons[response]) {
      case 'Save':
        return (await dispatch(save())) === null ? 'kept' : 'saved';
      case "Don't Save":
        return 'discarded';
      default:
        return 'kept';
    }
  };
