import {
  CALC_OPERATION_ADD_SELF,
  CALC_OPERATION_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_CAMERA,
  KIND_PREFIX_KV,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_SYS,
  KIND_PREFIX_WEIGHT,
  SCALE_DEVICE_KEY,
} from '../model/variableKinds';
import type { VariableEditor } from './variableEditor';

const typed: VariableEditor = { isTyped: () => true };
const computed: VariableEditor = { isTyped: () => false };

/** Kinds without a line here are plain texts. */
const editors: Readonly<Record<string, VariableEditor>> = {
  [KIND_PREFIX_WEIGHT]: { isTyped: (config) => !config[SCALE_DEVICE_KEY] },
  [KIND_PREFIX_CALC]: { isTyped: (config) => config[CALC_OPERATION_KEY] === CALC_OPERATION_ADD_SELF },
  [KIND_PREFIX_KV]: computed,
  [KIND_PREFIX_LOOKUP]: computed,
  [KIND_PREFIX_ALIAS]: computed,
  [KIND_PREFIX_SCRIPT]: computed,
  [KIND_PREFIX_CAMERA]: computed,
  [KIND_PREFIX_SYS]: computed,
};

export const editorOf = (kind: string | null): VariableEditor => editors[kind ?? ''] ?? typed;
