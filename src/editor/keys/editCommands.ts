import { copySelected, cutSelected, duplicateSelected, paste } from '../../actions/objects/clipboard';
import { selectAllObjects } from '../../actions/objects/selection';
import { goOnTyping } from '../../actions/objects/textEditing';
import { redo, undo } from '../../actions/undo';
import { inTurn } from '../../actions/window/inTurn';
import type { EditCommand } from '../../messages/toWindow';
import type { AppThunk } from '../../model/store';
import { areKeysFree } from '../../widgets/freeKeys';

interface Command {
  readonly run: () => AppThunk<unknown>;
  /** Also in a locked design, and whatever has the focus. */
  readonly always?: true;
}

const commands: Readonly<Record<EditCommand, Command>> = {
  undo: { run: () => goOnTyping(undo()), always: true },
  redo: { run: () => goOnTyping(redo()), always: true },
  cut: { run: cutSelected },
  copy: { run: copySelected },
  paste: { run: paste },
  duplicate: { run: duplicateSelected },
  selectAll: { run: selectAllObjects },
};

/** Whether the keys belong to something else than the label. */
export const isFocusInTextField = (): boolean => !areKeysFree();

/** Carries out an entry of the Edit menu on the label. */
export const editLabel =
  (name: EditCommand): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { run, always } = commands[name];
    const { lockMovement, objects } = getState().canvasRecord.present;
    const isEditing = isFocusInTextField() || objects.some(({ editing }) => editing);
    if (!always && (lockMovement || isEditing)) return;
    await inTurn(async () => void (await dispatch(run())));
  };
