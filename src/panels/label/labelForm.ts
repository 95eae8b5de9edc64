import { updateLabelConfigVars } from '../../actions/label/label';
import type { Values } from '../../lib/values';
import { isLoading } from '../../model/busy';
import type { AppStateRecord } from '../../model/records';
import type { Form } from '../../widgets/form/forms';

/** The Label tab's form: the label's settings, with the design's two colours. */
export const labelForm: Form = {
  name: 'label',
  initialValues: ({ labelConfig, canvasRecord: { present } }: AppStateRecord) => ({
    ...labelConfig,
    fill: present.fill,
    ink: present.ink,
  }),
  store: (changes: Values) => async (dispatch, getState) => {
    // What was typed into the design before must not reach the one that is being opened.
    if (isLoading(getState())) return true;
    const pairs = Object.entries(changes).map(([name, value]) => ({ name, value }));
    return dispatch(updateLabelConfigVars(pairs));
  },
};
