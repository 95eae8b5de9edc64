/*
 * Sets up a calculation from two variables: a menu for each input, and beside them the format of
 * the result. Both menus share one filter, and each stores its choice under its own key in the
 * config.
 */
import { Group } from '@mantine/core';
import type { VariableRecord } from '../../model/records';
import { variableMetaForCompoundName } from '../../model/references';
import { CALC_INPUT_1_KEY, CALC_INPUT_2_KEY, KIND_PREFIX_CALC } from '../../model/variableKinds';
import type { VariableEditorProps } from '../variableEditor';
import styles from './editors.module.css';
import { VariableChoice } from './VariableChoice';
import { VariableFormat } from './VariableFormat';

const inputs = [
  [CALC_INPUT_1_KEY, 'First Variable'],
  [CALC_INPUT_2_KEY, 'Second Variable'],
] as const;

/** Two variables that are added or multiplied, and how the result prints. */
export const VariableCalcMultiply = ({ config, change }: VariableEditorProps) => {
  // The config holds compound names, while the filter compares plain ones, so they are translated
  // first. An input that isn't set gives undefined, which matches no variable.
  const chosen = inputs.map(([key]) => variableMetaForCompoundName(config[key])?.displayName);
  // Other calculations can't be inputs. Whatever is chosen in either menu is left out of both, so
  // the same variable can't be picked twice.
  const isOffered = ({ name, kind }: VariableRecord) => kind !== KIND_PREFIX_CALC && !chosen.includes(name);
  return (
    <Group gap={24} align="flex-start" wrap="nowrap">
      <div className={styles.inputs}>
        {inputs.map(([key, caption]) => (
          <VariableChoice
            key={key}
            caption={caption}
            chosen={config[key]}
            isOffered={isOffered}
            onChoose={(name) => change(key, name)}
          />
        ))}
      </div>
      <VariableFormat config={config} />
    </Group>
  );
};
