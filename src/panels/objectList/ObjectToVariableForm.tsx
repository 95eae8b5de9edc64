import { convertToVariable } from '../../actions/variables/variables';
import { objectKinds } from '../../model/objectKinds';
import type { CanvasObjectRecord } from '../../model/records';
import { useAppStore } from '../../widgets/appStore';
import { NewVariable } from '../../widgets/NewVariable';

/** Makes the text of an object the value of a new variable, which the object then shows. */
export const ObjectToVariableForm = ({ object }: { object: CanvasObjectRecord }) => {
  const { dispatch } = useAppStore();
  const kind = objectKinds[object.type]!.title.toLowerCase();
  return (
    <>
      <p style={{ margin: '0 0 8px' }}>Make this {kind} a variable and continue editing on the Data tab.</p>
      <NewVariable name="variable" onNewVariable={(name) => dispatch(convertToVariable(object.id, name))} />
    </>
  );
};
