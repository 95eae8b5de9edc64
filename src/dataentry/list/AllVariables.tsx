import { useAppState } from '../../widgets/appStore';
import { FormScope } from '../../widgets/form/FormScope';
import { variableForm } from '../variableForm';
import styles from './list.module.css';
import { VariableField } from './VariableField';

/** All variables of the design, in the user's order, with their values. */
export const AllVariables = () => {
  const variables = useAppState(({ canvasRecord }) => canvasRecord.present.variablesCached);
  if (variables.length === 0) return null;
  return (
    <FormScope form={variableForm}>
      <ul className={styles.list} aria-label="Variables">
        {variables.map((variable) => (
          <VariableField key={variable.name} variable={variable} />
        ))}
      </ul>
    </FormScope>
  );
};
