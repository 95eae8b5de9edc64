import { readText, stat } from '../../desktop/window/files';
import { appSavedRecordFromJSON, hasSameObjectCount, mendDesign } from '../../model/designFile';
import type { AppSavedRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { hasUnsavedData } from '../record/unsavedChanges';
import { loadFromSaved } from './load';
import { contentOf, hasOtherContent } from './otherContent';

/**
 * Takes over what a colleague has saved since the design was opened: a window that prints for other programs may stand
 * open for weeks. One with changes of its own keeps them.
 */
export const takeNewerFile = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const path = getState().saved?.path;
  if (!path || hasUnsavedData(getState()) || !(await hasOtherContent(path))) return;
  const found = await stat(path);
  const text = await readText(path);
  const design = wholeDesign(text, path);
  if (!design) {
    console.warn(`takeNewerFile: ${path} can not be read now`);
    return;
  }
  await dispatch(
    loadFromSaved({ ...design, path }, { savedAs: design.path, content: contentOf(text, found) }),
  );
};

/** Null for a file that is still being copied here, or is damaged: the design that is open stays. */
const wholeDesign = (text: string, path: string): AppSavedRecord | null => {
  try {
    const { design, damage } = mendDesign(appSavedRecordFromJSON(text), path);
    return damage.length === 0 && hasSameObjectCount(design) ? design : null;
  } catch {
    return null;
  }
};
