import { duplicateDesign } from '../../../actions/document/duplicate';
import { save } from '../../../actions/document/save';
import { editLabel } from '../../../editor/keys/editCommands';
import type { Store } from '../../../model/store';
import type { MessageHandlers } from '../installHandlers';

/** Commands of the window's menu. */
export const menuHandlers = ({ dispatch }: Store): MessageHandlers => ({
  menuSave: async () => console.info(`menuSave ${await dispatch(save())}`),
  menuFileDuplicate: (path) => dispatch(duplicateDesign(path)),
  menuEdit: (command) => dispatch(editLabel(command)),
});
