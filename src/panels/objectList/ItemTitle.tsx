/*
 * Renders the line that stands for an object in the list, with its title, its summary and, where
 * possible, a button for making its text a variable. Title and summary come from the panel that
 * panelOf finds for the type. The finished line is wrapped in a popup only if helpFor has
 * something to show. It has to stand inside the object's FormScope, since the popup for a
 * condition edits the form's values.
 */
import { UnstyledButton } from '@mantine/core';
import type { ReactNode } from 'react';
import { requestDeselect, requestSelect } from '../../actions/objects/selection';
import { ELEMENT_BARCODE, ELEMENT_TEXT } from '../../model/constants';
import { objectKinds } from '../../model/objectKinds';
import type { CanvasObjectRecord } from '../../model/records';
import { variableNamesFromString } from '../../model/references';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { useFormValues } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { useSortableEntry } from '../../widgets/SortableList';
import { panelOf } from '../objectForms';
import { CanvasItemConditionalShow } from '../visibility/CanvasItemConditionalShow';
import { ObjectToVariableForm } from './ObjectToVariableForm';
import styles from './objectList.module.css';

type ItemTitleProps = Pick<ReturnType<typeof useSortableEntry>, 'handle' | 'keyHandle'> & {
  readonly object: CanvasObjectRecord;
};

/**
 * The panel's own title comes first, as it can depend on the settings, then the fixed title of the
 * kind, and last a text naming the unknown type. Only null and undefined fall through to the next;
 * an empty title would be kept.
 */
export const titleOf = ({ type, config }: CanvasObjectRecord): string =>
  panelOf(type).title?.(config) ?? objectKinds[type]?.title ?? `Unknown element type ${type}`;

/** Names an object and says what it holds. A click selects it, and it is dragged by this line. */
export const ItemTitle = ({ object, handle, keyHandle }: ItemTitleProps) => {
  const { dispatch } = useAppStore();
  const label = useAppState(({ labelConfig }) => labelConfig);
  const summary = panelOf(object.type).summary?.(object, label);
  const help = helpFor(object);
  // The drag handle covers the whole line, while keyHandle sits on the button, the element that
  // takes keyboard focus. The same button toggles: on a selected object it deselects.
  const line = (
    <div className={styles.title} {...handle}>
      <UnstyledButton
        {...keyHandle}
        className={styles.name}
        aria-expanded={object.selected}
        onClick={() => dispatch(object.selected ? requestDeselect() : requestSelect(object.id))}
      >
        <span className={`tag ${styles.badge}`}>{titleOf(object)}</span>
        {summary && (
          <span className={styles.summary} data-lines={summary.includes('\n') || undefined}>
            {summary}
          </span>
        )}
      </UnstyledButton>
      {canBecomeVariable(object) && (
        <OrvPopper
          on={['hover', 'click']}
          hoverable
          position="top right"
          content={<ObjectToVariableForm object={object} />}
        >
          <UnstyledButton className={styles.convert} aria-label="Make a variable">
            {'{}'}
          </UnstyledButton>
        </OrvPopper>
      )}
    </div>
  );
  if (!help) return line;
  return (
    <OrvPopper hoverable hideOnScroll content={help}>
      {line}
    </OrvPopper>
  );
};

/**
 * Chooses what the popup over the line holds. An object that isn't selected shows its condition
 * or, without one, its error; if it has neither, the result is empty and the line stays without a
 * popup. A selected object gets at most the hint on resizing text.
 */
const helpFor = (object: CanvasObjectRecord): ReactNode => {
  const { hideOnPrintKey, error } = object.config;
  if (!object.selected) return hideOnPrintKey ? <Condition object={object} /> : error;
  return object.type === ELEMENT_TEXT ? 'Change text size by dragging the corner of the text object.' : null;
};

/**
 * A component of its own because it needs a hook: helpFor is a plain function that reaches this
 * case only for some objects, and hooks must not run conditionally.
 */
const Condition = ({ object }: { object: CanvasObjectRecord }) => {
  const { values, change } = useFormValues();
  return <CanvasItemConditionalShow object={object} config={values} change={change} />;
};

/**
 * Offered only while the text names no variable yet. The type is tested before the text is read,
 * so only text and barcode objects have theirs searched.
 */
const canBecomeVariable = ({ selected, type, config }: CanvasObjectRecord): boolean =>
  selected &&
  (type === ELEMENT_TEXT || type === ELEMENT_BARCODE) &&
  variableNamesFromString(config.text).length === 0;
