import { handleLabelChange } from './changes/changeLabel';
import { handleElementChange } from './changes/objectChanges';

/** Changed properties of forms, put into the state and onto the canvases. The caller stores the state. */
export const FormDiffHandler = { handleLabelChange, handleElementChange };
