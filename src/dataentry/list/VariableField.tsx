/*
 * Renders one variable of the list as a list item in one of two forms. Near the view it is a full
 * row with controls; out of sight it is plain text built from the same style classes. The row's
 * value comes from the form around the list item, while its settings come from a form of the
 * variable's own, opened here. Both travel down together to the label and to the value control.
 */
import { ActionIcon } from '@mantine/core';
import { Settings, X } from 'lucide-react';
import { memo, useMemo } from 'react';
import { removeVariable } from '../../actions/variables/variables';
import type { VariableRecord } from '../../model/records';
import { KIND_PREFIX_CAMERA } from '../../model/variableKinds';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { Contained } from '../../widgets/Contained';
import { type Field, FormScope, useField, useFormValues } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { useSortableEntry } from '../../widgets/SortableList';
import { useNearView } from '../../widgets/useNearView';
import { editorOf } from '../editors';
import { Refusal } from '../Refusal';
import { settingsForm } from '../variableForm';
import { labelOf, sourceOf } from '../variableNames';
import styles from './list.module.css';
import { ValueArea } from './ValueArea';
import { VariableActions } from './VariableActions';
import { VariableLabel } from './VariableLabel';

interface VariableFieldProps {
  readonly variable: VariableRecord;
}

/** One variable: its name, which opens its settings, its value, and what can be done with it. */
export const VariableField = memo(
  ({ variable, isLongList }: VariableFieldProps & { isLongList: boolean }) => {
    // The list item itself stays while its contents are swapped, so the ref points at the same
    // element in either form.
    const { isNear, ref } = useNearView<HTMLLIElement>(isLongList);
    return (
      <li ref={ref} className={styles.place} data-far={!isNear || undefined}>
        <Contained>
          {isNear ? <VariableControls variable={variable} /> : <VariableText variable={variable} />}
        </Contained>
      </li>
    );
  },
);

/** Stands for a variable that is out of sight. */
const VariableText = ({ variable }: VariableFieldProps) => (
  <div className={styles.variable}>
    <div className={styles.text}>
      <div className={styles.label}>{labelOf(variable)}</div>
      <div className={styles.value}>
        {variable.kind !== KIND_PREFIX_CAMERA && String(variable.value ?? '')}
      </div>
    </div>
  </div>
);

const VariableControls = ({ variable }: VariableFieldProps) => {
  const { name } = variable;
  // Called outside the FormScope rendered below, so it finds the value in the surrounding form.
  // Inside that scope, the same call would look for the name among the variable's settings.
  const field = useField(name);
  // Made again only when the name changes, so that an ordinary render hands the scope the same
  // form.
  const form = useMemo(() => settingsForm(name), [name]);
  return (
    <FormScope form={form}>
      <VariableRow variable={variable} field={field} />
    </FormScope>
  );
};

/** It is dragged by all but the value. */
const VariableRow = ({ variable, field }: VariableFieldProps & { field: Field }) => {
  // A row is marked with data-missing only if the variable is in use, its value can be typed with
  // the present settings, and the field is empty. Otherwise the expression ends in undefined,
  // which leaves the attribute out.
  const { name, kind, inUse, dataBacked } = variable;
  // These belong to the scope that VariableControls opened: config and change concern the
  // settings, whereas the value goes through field.
  const { values: config, change } = useFormValues();
  // A kind whose editor brings no control of its own gets the ordinary text area.
  const { isTyped, Note, ValueControl = ValueArea } = editorOf(kind);
  const { entry, handle, keyHandle } = useSortableEntry(name);
  const isLocked = useAppState(({ canvasRecord }) => canvasRecord.present.lockMovement);
  const { dispatch } = useAppStore();
  // Removal is offered only when neither the label nor the data needs the variable. The name is
  // then cut at 18 characters instead of 24, since the remove button shares the row.
  const isDeletable = !inUse && !dataBacked;
  const label = labelOf(variable);
  const editor = { variable, field, config, change };
  return (
    <div
      {...entry}
      {...handle}
      className={styles.variable}
      data-source={sourceOf(variable)}
      data-missing={(inUse && isTyped(config) && !field.value) || undefined}
    >
      <div className={styles.text}>
        <VariableLabel {...editor} keyHandle={keyHandle} maxLength={isDeletable ? 18 : 24} />
        {/* A text is selected by dragging, too. */}
        <div onPointerDown={(event) => event.stopPropagation()}>
          <ValueControl {...editor} />
          {Note && <Note variable={variable} />}
        </div>
        <Refusal variable={variable} />
      </div>
      {isDeletable && (
        <ActionIcon color="red" aria-label={`Remove ${label}`} onClick={() => dispatch(removeVariable(name))}>
          <X />
        </ActionIcon>
      )}
      {!isLocked && (
        <OrvPopper on="click" content={<VariableActions variable={variable} />}>
          <ActionIcon aria-label={`Use ${label}`}>
            <Settings />
          </ActionIcon>
        </OrvPopper>
      )}
    </div>
  );
};
