import { updateObjectConfig } from '../../actions/objects/properties';
import type { Values } from '../../lib/values';
import type { AppStateRecord } from '../../model/records';
import { pendingChanges } from '../../widgets/form/formReducer';
import type { Form } from '../../widgets/form/forms';

/** The form of one object on the label. Its fields are the object's settings. */
export const objectForm = (id: string): Form => {
  const name = `object ${id}`;
  return {
    name,
    isFollowed: true,
    initialValues: (state) => configOf(state, id),
    store: (changed) => async (dispatch, getState) => {
      // A setting that is a map itself is stored whole, not only its changed entries.
      const { storing } = pendingChanges(getState().form, name);
      const settings = Object.fromEntries(Object.keys(changed).map((key) => [key, storing[key]]));
      // What can't be applied is dropped: the canvas and the fields show the stored object again.
      await dispatch(updateObjectConfig(id, settings));
    },
  };
};

const gone: Values = {};

const configOf = ({ canvasRecord }: AppStateRecord, id: string): Values =>
  canvasRecord.present.objects.find((object) => object.id === id)?.config ?? gone;
