/*
 * Shows one object as an entry of the list, with its title line and, while it is open, its forms.
 * Each entry sets up a FormScope for its object's id, so the title line and the forms below it
 * work on the same values. The forms start with the geometry, go on with those that panelOf finds
 * for the type, and end with the menu common to all objects.
 */
import { memo, useDeferredValue, useMemo } from 'react';
import type { CanvasObjectRecord } from '../../model/records';
import { FormScope, useFormValues } from '../../widgets/form/FormScope';
import { OnceSeen } from '../../widgets/OnceSeen';
import { useSortableEntry } from '../../widgets/SortableList';
import { ObjectGeometryPanel } from '../geometry/ObjectGeometryPanel';
import { panelOf } from '../objectForms';
import { AllObjectMenu } from './AllObjectMenu';
import { ItemTitle } from './ItemTitle';
import { objectForm } from './objectForm';
import styles from './objectList.module.css';
import { stateOf } from './objectState';

interface CanvasItemProps {
  readonly object: CanvasObjectRecord;
  /** More objects are selected than can be seen. */
  readonly isOneOfMany: boolean;
}

const FORMS_HEIGHT = 300;

/** An object's entry in the list, and below it, while the object is selected, its forms. */
export const CanvasItem = memo(({ object, isOneOfMany }: CanvasItemProps) => {
  // Depends on the id alone, so an edit that brings a new record for the same object doesn't give
  // FormScope a new form.
  const form = useMemo(() => objectForm(object.id), [object.id]);
  const { entry, handle, keyHandle } = useSortableEntry(object.id);
  // The label shows at once what is taken there, and the forms a moment later.
  const isOpen = useDeferredValue(object.selected);
  // data-state follows the stored selection at once, whereas data-open waits for the deferred
  // value. False is turned into undefined because React would otherwise write data-open="false",
  // which a selector for the bare attribute still matches.
  return (
    <FormScope form={form}>
      <li
        {...entry}
        className={styles.item}
        data-id={object.id}
        data-state={stateOf(object)}
        data-open={isOpen || undefined}
      >
        <ItemTitle object={object} handle={handle} keyHandle={keyHandle} />
        {isOpen && (
          <OnceSeen isSeen={!isOneOfMany} height={FORMS_HEIGHT}>
            <ObjectForms object={object} />
          </OnceSeen>
        )}
      </li>
    </FormScope>
  );
});

const ObjectForms = ({ object }: { object: CanvasObjectRecord }) => {
  const { values, change } = useFormValues();
  // The function names of these forms serve as React keys below, so they must differ within one
  // panel.
  const { forms } = panelOf(object.type);
  const props = { object, config: values, change };
  return (
    <div className={styles.forms} tabIndex={-1} data-keys="panel">
      <ObjectGeometryPanel {...props} />
      {forms.map((ObjectForm) => (
        <ObjectForm key={ObjectForm.name} {...props} />
      ))}
      <AllObjectMenu {...props} />
    </div>
  );
};
