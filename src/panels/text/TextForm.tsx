import { requestObjectEdit } from '../../actions/objects/textEditing';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { TextValueField } from '../../widgets/TextValueField';
import type { ObjectFormProps } from '../objectPanel';
import { FontList } from './FontList';

/** What a text says, and in which letters. */
export const TextForm = ({ object }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  const variables = useAppState(({ canvasRecord }) => canvasRecord.present.variablesCached);
  /** A text is typed here or on the label, never in both at once. */
  const endEditing = () => void dispatch(requestObjectEdit(object.id, false));
  return (
    <>
      <TextValueField field={useField('text')} variables={variables} onFocus={endEditing} />
      <FontList onOpen={endEditing} />
    </>
  );
};
