import { SCRIPT_KEY } from '../../../model/variableKinds';
import type { VariableEditorProps } from '../../variableEditor';
import { ScriptEditor } from './ScriptEditor';

/** The script that gives a variable its value. */
export const ScriptSettings = ({ config, change }: VariableEditorProps) => (
  <ScriptEditor
    js={config[SCRIPT_KEY] ?? ''}
    change={(js) => change(SCRIPT_KEY, js)}
    contextLocation="Variable"
  />
);
