/*
 * Shows a variable's name as a button that is also the keyboard handle for sorting, and that opens
 * the settings popup. The props not used for the button go on unchanged to the popup's content, so
 * both work on the same field and settings.
 */
import { UnstyledButton } from '@mantine/core';
import { columnHeading } from '../../import/columnTitles';
import { ellipsisLength } from '../../lib/texts';
import { useAppState } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { useSortableEntry } from '../../widgets/SortableList';
import { editorOf } from '../editors';
import type { VariableEditorProps } from '../variableEditor';
import { labelOf } from '../variableNames';
import styles from './list.module.css';
import { VariableDetails } from './VariableDetails';

interface VariableLabelProps extends VariableEditorProps {
  /**
   * Taken from the hook's return type, so it follows when the sorting handles change.
   */
  readonly keyHandle: ReturnType<typeof useSortableEntry>['keyHandle'];
  /** In characters. */
  readonly maxLength: number;
}

/** The variable's name. Its settings open when the pointer rests on it, and on a press. */
export const VariableLabel = ({ keyHandle, maxLength, ...editor }: VariableLabelProps) => {
  const { kind, inUse } = editor.variable;
  const label = labelOf(editor.variable);
  // The heading is only what is seen, and is shortened. The accessible name is built from the full
  // label.
  const heading = useAppState(({ dataImport }) => columnHeading(dataImport, label));
  // A null or empty kind is plain text and gets no icon.
  const Icon = kind ? editorOf(kind).icon : undefined;
  return (
    <OrvPopper
      on={['hover', 'click']}
      hoverable
      followsFocus={false}
      flowing
      content={<VariableDetails {...editor} />}
    >
      <UnstyledButton
        {...keyHandle}
        className={styles.label}
        aria-label={`Set up ${label}`}
        data-used={inUse || undefined}
      >
        {Icon && <Icon size={14} aria-hidden />}
        {ellipsisLength(heading, maxLength)}
      </UnstyledButton>
    </OrvPopper>
  );
};
