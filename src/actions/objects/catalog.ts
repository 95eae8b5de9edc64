/*
 * Adds, removes and renames the pictures of a catalogue image. Each action finds the object with
 * `catalogImage`, builds a new map out of the stored one and passes it to `storeCatalog`, together
 * with the `text` that says which picture shows. That `text` is either a name in the map or a
 * variable, so it has to follow when the shown picture is renamed or removed, while a variable
 * stays. Actions that wait for files or for an answer look the object up again afterwards, because
 * the design may have changed meanwhile.
 */
import { baseName, stemOf } from '../../lib/paths';
import type { Values } from '../../lib/values';
import { request } from '../../messages/window/messages';
import { ELEMENT_IMAGE_CATALOG } from '../../model/constants';
import type { AppStateRecord, CanvasObjectRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { loadPicture } from '../../render/images/harmlessPictures';
import { urlOfPictureFile } from '../../render/images/pictureFiles';
import { storeAndRebuild, storeFromCanvas } from '../record/canvasRecord';
import { changedConfig } from './canvasObjects';
import { reloadPicture } from './objectRefresh';
import { tellUnreadable } from './pictureFiles';

// The pictures of a catalogue image: they lie in the design itself, each under a name.

interface CatalogEntry {
  /**
   * Also the entry's key in the map; whoever changes one has to change the other.
   */
  readonly name: string;
  readonly path: string;
  /** The picture as a data URI. */
  readonly imageUrl: string;
}
type Catalog = ReadonlyMap<string, CatalogEntry>;

/**
 * Takes the place of the shown name once that picture is deleted.
 */
const NO_SELECTION = 'No Selection';

/** Adds picture files under their names; the last one shows, unless a variable chooses. */
export const addImagePaths =
  (id: string, paths: readonly string[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Asked first so that no file is read for an object that can't take pictures.
    if (!catalogImage(getState(), id, 'addImagePaths')) return;
    const added: CatalogEntry[] = [];
    const failures: string[] = [];
    // Paths without a stem are skipped, as they would give an empty name. The files are read one
    // after the other, so the pictures keep the order of the paths.
    for (const path of paths.filter(stemOf))
      try {
        const imageUrl = await urlOfPictureFile(path);
        // Its result isn't used: a picture that can't be loaded throws here and is counted as a
        // failure before it gets into the list.
        await loadPicture(imageUrl);
        added.push({ name: stemOf(path), path, imageUrl });
      } catch (error) {
        console.error('addImagePaths error:', error);
        failures.push(baseName(path));
      }
    // The message is not waited for, so the readable pictures are stored while it may still be
    // open.
    void tellUnreadable(failures);
    const object = catalogImage(getState(), id, 'addImagePaths');
    if (!object || added.length === 0) return;
    // On equal names the later entry wins and keeps the earlier one's place, so adding a name
    // again replaces its picture. The same goes for two paths with the same stem.
    const catalog = new Map([...catalogOf(object), ...added.map((entry) => [entry.name, entry] as const)]);
    const { text } = object.config;
    await dispatch(storeCatalog(id, catalog, isVariable(text) ? text : added.at(-1)!.name));
  };

export const removeImagePath =
  (id: string, name: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!catalogImage(getState(), id, 'removeImagePath')) return;
    // The answer is an index into this list, and `defaultId` and `cancelId` point at 'Cancel' by
    // its place. Changing the order means changing them too.
    const buttons = ['Cancel', 'Delete'];
    const { response } = await request('messageBox', {
      message: `Delete image ${name}?`,
      buttons,
      defaultId: 0,
      cancelId: 0,
    });
    const object = catalogImage(getState(), id, 'removeImagePath');
    if (buttons[response] !== 'Delete' || !object) return;
    const catalog = new Map([...catalogOf(object)].filter(([key]) => key !== name));
    const { text } = object.config;
    // Deleting a picture that isn't shown leaves the choice as it was.
    await dispatch(storeCatalog(id, catalog, text === name ? NO_SELECTION : text));
  };

export const renameImagePath =
  (id: string, { oldName, newName }: { oldName: string; newName: string }): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const object = catalogImage(getState(), id, 'renameImagePath');
    if (!object) return;
    const entries = catalogOf(object);
    // A taken name is refused, since the map would otherwise lose the picture that has it.
    // Renaming a picture to its own name ends here too.
    if (entries.has(newName)) {
      console.error(`renameImagePath: name "${newName}" already in use`);
      return;
    }
    const entry = entries.get(oldName);
    if (!entry) return;
    // The renamed picture moves to the end: a, b, c with a renamed to d becomes b, c, d. Names
    // that are whole numbers are sorted to the front when stored.
    const others = [...entries].filter(([key]) => key !== oldName);
    const catalog = new Map([...others, [newName, { ...entry, name: newName }]]);
    const { text } = object.config;
    await dispatch(storeCatalog(id, catalog, text === oldName ? newName : text));
  };

/** Whole numbers come first, then the other names as they were added: design files keep no other order. */
const inOrder = (catalog: Catalog): Catalog => new Map(Object.entries(Object.fromEntries(catalog)));

/** Stores a catalogue and which of its pictures shows, as a step that can be undone. */
const storeCatalog =
  (id: string, catalog: Catalog, text: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    let changes: Values = { catalog: inOrder(catalog), text };
    // Where a variable chooses the picture, the canvas is built anew and resolves it.
    const isChosenHere = !isVariable(text);
    // This changed object is not stored yet; it lets `reloadPicture` work with the new catalogue
    // and name.
    const object = changedConfig(getState().canvasRecord.present, id, () => changes)?.objects.find(
      (entry) => entry.id === id,
    );
    if (object && isChosenHere)
      try {
        // The size goes into the same changes as the catalogue, so that one step holds both.
        const { image_width, image_height } = await reloadPicture(object, text);
        changes = { ...changes, image_width, image_height };
      } catch (error) {
        // A picture that fails to load doesn't stop the step: catalogue and name are stored, and
        // the size stays what it was.
        console.warn('catalog picture:', error);
      }
    // The state is read again because loading took time. The changes are laid over the newest
    // record, and nothing is stored when the object is gone by then.
    const record = changedConfig(getState().canvasRecord.present, id, () => changes);
    if (record) await dispatch((isChosenHere ? storeFromCanvas : storeAndRebuild)(record));
  };

/**
 * `caller` only serves the warnings. Null means that the object is missing or of another type, and
 * the actions then end without a change.
 */
const catalogImage = (state: AppStateRecord, id: string, caller: string): CanvasObjectRecord | null => {
  const object = state.canvasRecord.present.objects.find((entry) => entry.id === id);
  if (!object) console.warn(`${caller} uid not found`);
  else if (object.type !== ELEMENT_IMAGE_CATALOG) console.warn(`${caller} not a catalog image`);
  else return object;
  return null;
};

/**
 * An object without a catalogue counts as having an empty one. Otherwise this is the stored map
 * itself, so callers copy it instead of changing it.
 */
const catalogOf = ({ config }: { config: Values }): Catalog => config.catalog ?? new Map();

/**
 * Only the first character counts: '{LOGO}' is a variable, 'LOGO' the name of a picture.
 */
const isVariable = (text: unknown): boolean => typeof text === 'string' && text.startsWith('{');
