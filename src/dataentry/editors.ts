/*
 * Decides how a variable is edited, by its kind: the icon, whether its value is typed, and the
 * components for its value, a note and its settings. The table holds one entry for each special
 * kind, and editorOf is the only way to it from outside. Entries share the typed and computed
 * answers by spreading them, and those whose answer depends on the settings bring a function of
 * their own.
 */
import {
  ArrowLeftRight,
  BookOpen,
  Calculator,
  CalendarDays,
  Camera,
  CircleAlert,
  CircleDollarSign,
  Copy,
  Folder,
  List,
  Monitor,
  Scale,
  Type,
  WandSparkles,
} from 'lucide-react';
import {
  CALC_OPERATION_ADD_SELF,
  CALC_OPERATION_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_CALC,
  KIND_PREFIX_CAMERA,
  KIND_PREFIX_DATE,
  KIND_PREFIX_FORMAT,
  KIND_PREFIX_KV,
  KIND_PREFIX_LIST,
  KIND_PREFIX_LOOKUP,
  KIND_PREFIX_PATH,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_STRESS,
  KIND_PREFIX_SYS,
  KIND_PREFIX_WEIGHT,
  SCALE_DEVICE_KEY,
} from '../model/variableKinds';
import { CameraChoice, CameraValue } from './camera/CameraEditor';
import { AliasHelp } from './editors/AliasHelp';
import { CalculationEditor } from './editors/CalculationEditor';
import { CounterEditor } from './editors/CounterEditor';
import { DateEditor } from './editors/DateEditor';
import { VariableKeyValue } from './editors/keyValue/VariableKeyValue';
import { PathEditor } from './editors/PathEditor';
import { ScriptSettings } from './editors/script/ScriptSettings';
import { VariableFormat } from './editors/VariableFormat';
import { VariableList } from './editors/VariableList';
import { VariableLookup } from './editors/VariableLookup';
import { VariableStress } from './editors/VariableStress';
import { VariableWeight } from './editors/VariableWeight';
import { HighestNumber } from './HighestNumber';
import { VariableAlias } from './list/VariableAlias';
import { VariableListSelector } from './list/VariableListSelector';
import type { VariableEditor } from './variableEditor';

/**
 * A function rather than a flag, because for weights and calculations the answer depends on the
 * variable's settings. Callers can then ask every kind in the same way.
 */
const typed = { isTyped: () => true };
const computed = { isTyped: () => false };
/**
 * Has neither a control for its value nor settings, so whoever uses an editor must cope with those
 * being absent.
 */
const plainText: VariableEditor = { ...typed, icon: Type };

/** Kinds without a line here are plain texts. */
const editors: Readonly<Record<string, VariableEditor>> = {
  [KIND_PREFIX_LIST]: { icon: List, ...typed, ValueControl: VariableListSelector, Settings: VariableList },
  [KIND_PREFIX_DATE]: { icon: CalendarDays, ...typed, Settings: DateEditor },
  [KIND_PREFIX_WEIGHT]: {
    icon: Scale,
    // A weight is typed as long as no scale is set in its settings; with one set, it no longer
    // counts as typed.
    isTyped: (config) => !config[SCALE_DEVICE_KEY],
    Settings: VariableWeight,
  },
  [KIND_PREFIX_FORMAT]: { icon: CircleDollarSign, ...typed, Settings: VariableFormat },
  [KIND_PREFIX_STRESS]: { icon: CircleAlert, ...typed, Settings: VariableStress },
  [KIND_PREFIX_CALC]: {
    icon: Calculator,
    // Only the number that grows by itself has a value to type, the one it counts on from. The
    // other operations get theirs from their inputs.
    isTyped: (config) => config[CALC_OPERATION_KEY] === CALC_OPERATION_ADD_SELF,
    Note: HighestNumber,
    Settings: CalculationEditor,
  },
  [KIND_PREFIX_KV]: { icon: ArrowLeftRight, ...computed, Settings: VariableKeyValue },
  [KIND_PREFIX_LOOKUP]: { icon: BookOpen, ...computed, Settings: VariableLookup },
  [KIND_PREFIX_ALIAS]: { icon: Copy, ...computed, ValueControl: VariableAlias, Settings: AliasHelp },
  [KIND_PREFIX_PATH]: { icon: Folder, ...typed, Settings: PathEditor },
  [KIND_PREFIX_SCRIPT]: { icon: WandSparkles, ...computed, Settings: ScriptSettings },
  [KIND_PREFIX_CAMERA]: { icon: Camera, ...computed, ValueControl: CameraValue, Settings: CameraChoice },
  [KIND_PREFIX_SYS]: { icon: Monitor, ...computed, Settings: CounterEditor },
};

/**
 * Null can't be a key, so it is looked up as an empty one. A kind without an entry gives
 * undefined, which becomes the plain text editor, so callers needn't check for a missing one.
 */
export const editorOf = (kind: string | null): VariableEditor => editors[kind ?? ''] ?? plainText;
