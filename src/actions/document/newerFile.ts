import { baseName, folderOf } from '../../lib/paths';
import { wait } from '../../lib/promises';
import { appSavedRecordFromJSON, hasSameObjectCount, mendDesign } from '../../model/designFile';
import { changeOpenFile, type Fingerprint, getOpenFile, type NewerFile } from '../../model/openFile';
import type { AppSavedRecord } from '../../model/records';
import type { AppThunk, Store } from '../../model/store';
import { getUserCanvas } from '../../render/canvases';
import { goOnTyping } from '../objects/textEditing';
import { hasPendingOperations } from '../window/pendingOperations';
import { finishChanges } from './finishChanges';
import { loadNewer, readyToLoad } from './load';
import { noteOfDesign } from './notes';
import { type OtherContent, otherContent } from './otherContent';
import { hasOwnWork } from './ownWork';
import { wholeFolders } from './pictureFolders';

/** The design's file is newer than what the window holds, and can't take its place. */
export class NotNewest extends Error {}

const LOOK_MS = 500;

/** A file that is being copied here is whole after a few looks. */
const MOST_LOOKS = 10;

/**
 * Takes over what a colleague has saved since the design was opened: a window may stand open for weeks. Rejects with the
 * reason when the window has to keep the older design.
 */
export const takeNewerFile = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const path = getState().saved?.path;
  const newer = path ? await newerDesign(path) : null;
  if (!path || !newer) return;
  const { fingerprint } = getOpenFile();
  do {
    await wait(0);
    await dispatch(finishChanges({ isUnattended: true }));
    await readyToLoad();
  } while (isAtWork());
  // It was saved here meanwhile.
  if (getOpenFile().fingerprint !== fingerprint) return dispatch(takeNewerFile());
  // From here on nothing waits until the newer design is stored: what the user does next is done to that.
  if (hasOwnWork(getState(), newer.design))
    throw new NotNewest(
      `${baseName(path)} was changed on another computer or by another program, and in this window, too. Save the version that is right.`,
    );
  const pictureFolders = wholeFolders(folderOf(path), newer.design);
  const known = { fingerprint: newer.fingerprint, newer, pictureFolders };
  await dispatch(goOnTyping(loadNewer({ ...newer.design, path }, known)));
};

/** The same for a person who prints here: he sees which design that is, and reads why it isn't the newest. */
export const showNewerFile = (): AppThunk<Promise<void>> => async (dispatch) => {
  try {
    await dispatch(takeNewerFile());
  } catch (error) {
    if (!(error instanceof NotNewest)) throw error;
    noteOfDesign(error.message);
  }
};

/** Whoever comes back to a window goes on with the newest design, and not beside it. */
export const followFile = ({ dispatch }: Store): void =>
  addEventListener('focus', () => {
    dispatch(takeNewerFile()).catch((error: Error) => console.warn('followFile:', error.message));
  });

/** Something is being dragged, or was a moment ago. */
const isAtWork = (): boolean =>
  Boolean(getUserCanvas()._currentTransform?.actionPerformed) || hasPendingOperations();

/** What the file has in place of the content that is known; null when it is the same. */
export const newerDesign = async (path: string, known?: Fingerprint): Promise<NewerFile | null> => {
  for (let left = MOST_LOOKS; ; left--) {
    let time: number | null = null;
    try {
      const other = await otherContent(path, known);
      if (!other) return null;
      time = other.fingerprint.time ?? null;
      const design = wholeDesign(other, path);
      if (design) return { design, fingerprint: other.fingerprint };
    } catch (error) {
      console.warn(`takeNewerFile: ${path}: ${(error as Error).message}`);
    }
    // Who asks next needn't wait for the same again.
    if (left === 0 || (time !== null && time === getOpenFile().unreadable)) {
      changeOpenFile({ unreadable: time });
      throw new NotNewest(
        `${baseName(path)} was changed on another computer or by another program, and can't be read now.`,
      );
    }
    await wait(LOOK_MS);
  }
};

/** Null for a file that is still being copied here, or is damaged. */
const wholeDesign = ({ text }: OtherContent, path: string): AppSavedRecord | null => {
  try {
    const { design, damage } = mendDesign(appSavedRecordFromJSON(text), path);
    return damage.length === 0 && hasSameObjectCount(design) ? design : null;
  } catch {
    return null;
  }
};
