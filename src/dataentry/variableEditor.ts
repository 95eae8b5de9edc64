import type { LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { Values } from '../lib/values';
import type { VariableRecord } from '../model/records';
import type { Field } from '../widgets/form/FormScope';

export interface VariableEditorProps {
  readonly variable: VariableRecord;
  /** The variable's value, as its row shows it. */
  readonly field: Field;
  /** The variable's settings, and over them what the user has just changed. `useField` reaches them, too. */
  readonly config: Values;
  /** Changes one setting. */
  readonly change: (key: string, value: unknown) => void;
}

/** How a kind of variable is set up, and how its value is given. */
export interface VariableEditor {
  readonly icon: LucideIcon;
  /** Whether its value can be typed, with these settings. */
  readonly isTyped: (config: Values) => boolean;
  /** Stands in the place of the text area. */
  readonly ValueControl?: ComponentType<VariableEditorProps>;
  /** What the user must know of the value, below it. */
  readonly Note?: ComponentType<Pick<VariableEditorProps, 'variable'>>;
  /** Its settings, in the popup of its label. */
  readonly Settings?: ComponentType<VariableEditorProps>;
}
