import type { ComponentType } from 'react';
import type { Values } from '../lib/values';
import type { CanvasObjectRecord, LabelConfigRecord } from '../model/records';

/** What a control of an object's settings is given. */
export interface SettingsProps {
  /** The object's settings, and over them what the user has just changed. */
  readonly config: Values;
  /** Changes one setting: on the canvas, in the design, and as a step for undo. */
  readonly change: (key: string, value: unknown) => void;
}

/** What each form of an object is given. `useField` reaches the same settings. */
export interface ObjectFormProps extends SettingsProps {
  readonly object: CanvasObjectRecord;
}

/** Whether a side's length can be typed, or why not. */
type Sizeable = true | string;

/** How the list of objects shows a kind of object, and what can be set for it. */
export interface ObjectPanel {
  /** Names the object in the list; without it, its kind does. */
  readonly title?: (config: Values) => string;
  /** Stands beside the title. */
  readonly summary?: (object: CanvasObjectRecord, label: LabelConfigRecord) => string;
  /** A side that isn't named can't be typed. */
  readonly sizes?: { readonly width?: Sizeable; readonly height?: Sizeable };
  /** In the order in which they stand, below place and size. */
  readonly forms: readonly ComponentType<ObjectFormProps>[];
}

export const anySize = { width: true, height: true } as const;

/** For what is read in the text itself; the form shows it while the object is selected. */
export const textWhileClosed: ObjectPanel['summary'] = ({ selected, config }) =>
  selected ? '' : String(config.text ?? '');
