import { finishChanges } from '../../../actions/document/finishChanges';
import { savePath } from '../../../actions/document/openSave';
import { save } from '../../../actions/document/save';
import { showErrorBox } from '../../../actions/window/windowDialogs';
import { editLabel } from '../../../editor/keys/editCommands';
import { request } from '../../../messages/window/messages';
import type { Store } from '../../../model/store';
import type { MessageHandlers } from '../installHandlers';

/** Commands of the window's menu. */
export const menuHandlers = (store: Store): MessageHandlers => ({
  menuSave: async () => {
    console.info(`menuSave ${await store.dispatch(save())}`);
  },
  menuFileDuplicate: async (path) => {
    try {
      await store.dispatch(finishChanges({ isUrgent: true }));
      if (await store.dispatch(savePath(path, false))) await request('openTemporaryCopy', path);
    } catch (error) {
      await showErrorBox('Design can not be duplicated', (error as Error).message);
    }
  },
  menuEdit: (command) => store.dispatch(editLabel(command)),
});
