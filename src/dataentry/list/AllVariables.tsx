import { moveVariable } from '../../actions/variables/variables';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { FormScope } from '../../widgets/form/FormScope';
import { SortableList } from '../../widgets/SortableList';
import { variableForm } from '../variableForm';
import styles from './list.module.css';
import { VariableField } from './VariableField';

/** Longer lists draw only names and values of what is out of sight. */
const VIRTUALIZE_THRESHOLD = 20;

/** All variables of the design, in the user's order, with their values. */
export const AllVariables = () => {
  const { dispatch } = useAppStore();
  const variables = useAppState(({ canvasRecord }) => canvasRecord.present.variablesCached);
  if (variables.length === 0) return null;
  return (
    <FormScope form={variableForm}>
      <SortableList
        ids={variables.map(({ name }) => name)}
        kind="variable"
        nameOf={(name) => name}
        onMove={(_name, from, to) => dispatch(moveVariable(from, to))}
      >
        <ul className={styles.list} aria-label="Variables">
          {variables.map((variable) => (
            <VariableField
              key={variable.name}
              variable={variable}
              isLongList={variables.length > VIRTUALIZE_THRESHOLD}
            />
          ))}
        </ul>
      </SortableList>
    </FormScope>
  );
};
