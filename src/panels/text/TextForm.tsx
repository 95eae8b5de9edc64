/*
 * Puts together the fields for a text's content, font and point size, and the buttons that modify
 * it. Focusing the text or the size, or opening the font list, first dispatches the end of editing
 * for this object.
 */
import { requestObjectEdit } from '../../actions/objects/textEditing';
import { useAppStore } from '../../widgets/appStore';
import { ControlRow } from '../../widgets/ControlRow';
import { useField } from '../../widgets/form/FormScope';
import { TextValueField } from '../../widgets/TextValueField';
import type { ObjectFormProps } from '../objectPanel';
import { useVariableInsertions } from '../useVariableInsertions';
import { CalcPtSize } from './CalcPtSize';
import { FontList } from './FontList';
import styles from './text.module.css';
import { CapitalizeButton, MirrorButton, RemoveEmptyLinesButton, SubstringButton } from './textModifiers';

/** What a text says, in which letters and how large. */
export const TextForm = ({ object, config, change }: ObjectFormProps) => {
  const { dispatch } = useAppStore();
  const variables = useVariableInsertions();
  /** A text is typed here or on the label, never in both at once. */
  const endEditing = () => void dispatch(requestObjectEdit(object.id, false));
  // The buttons read their state from config and report clicks through change, without the form
  // fields.
  const modifier = { config, change };
  // useField is a hook even though it is called inside the JSX, so it must run on every render and
  // can't be made conditional.
  return (
    <>
      <TextValueField field={useField('text')} variables={variables} onFocus={endEditing} />
      <FontList onOpen={endEditing} />
      <div className={styles.size}>
        <CalcPtSize onFocus={endEditing} />
        <ControlRow name="Changes to the text">
          <CapitalizeButton {...modifier} />
          <SubstringButton {...modifier} />
          <MirrorButton {...modifier} />
          <RemoveEmptyLinesButton {...modifier} />
        </ControlRow>
      </div>
    </>
  );
};
