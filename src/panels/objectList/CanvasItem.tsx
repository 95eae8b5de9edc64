import { memo, useMemo } from 'react';
import type { CanvasObjectRecord } from '../../model/records';
import { FormScope, useFormValues } from '../../widgets/form/FormScope';
import { panelOf } from '../objectForms';
import { ItemTitle } from './ItemTitle';
import { objectForm } from './objectForm';
import styles from './objectList.module.css';
import { stateOf } from './objectState';

/** An object's entry in the list, and below it, while the object is selected, its forms. */
export const CanvasItem = memo(({ object }: { object: CanvasObjectRecord }) => {
  const form = useMemo(() => objectForm(object.id), [object.id]);
  return (
    <li className={styles.item} data-state={stateOf(object)} data-open={object.selected || undefined}>
      <ItemTitle object={object} />
      {object.selected && (
        <FormScope form={form}>
          <ObjectForms object={object} />
        </FormScope>
      )}
    </li>
  );
});

const ObjectForms = ({ object }: { object: CanvasObjectRecord }) => {
  const { values, change } = useFormValues();
  const { forms } = panelOf(object.type);
  return (
    <div className={styles.forms}>
      {forms.map((ObjectForm) => (
        <ObjectForm key={ObjectForm.name} object={object} config={values} change={change} />
      ))}
    </div>
  );
};
