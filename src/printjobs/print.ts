import type { Values } from '../lib/values';
import type { AppStateRecord, PrinterRecord } from '../model/records';

/** Who wants labels: a person at the window, another program, or an order of the batch folder. */
export type Asker = 'person' | 'program' | 'order';

/** What differs by who asks. All else is the same for everybody. */
export interface AskerTraits {
  /** Nobody has looked at the labels, nor at what is the same on all of them. */
  readonly isUnattended: boolean;
  /** The window shows how far its labels are, and lets the user cancel them. */
  readonly isFollowed: boolean;
  /** What comes from a column that the list no longer has may be missing. */
  readonly mayLackColumns: boolean;
}

export const askers: Record<Asker, AskerTraits> = {
  person: { isUnattended: false, isFollowed: true, mayLackColumns: true },
  program: { isUnattended: true, isFollowed: false, mayLackColumns: false },
  order: { isUnattended: true, isFollowed: true, mayLackColumns: true },
};

export interface WantedLabels {
  /** A number, or a text that holds one or refers to a variable. */
  readonly copies: unknown;
  readonly sets: unknown;
  /** Indexes of data rows; null for the label as the design has it. */
  readonly rows: readonly number[] | null;
  /** In place of rows: each map gives variables by name the values of one label. */
  readonly values?: readonly Values[] | null;
  /** The values come from another computer, and name no pictures but the design's own and those in its folder. */
  readonly areForeign?: boolean;
  /** So many of these labels came out before, and don't print again. */
  readonly labelsOut?: number;
  /** Of these labels, the ones at these places alone, whatever their texts have lost. */
  readonly asDrawn?: readonly number[];
}

/** All that a print needs. Whatever the window shows by the time that a label is drawn, its labels are of this. */
export interface Print {
  /** All jobs of its labels have it. */
  readonly id: string;
  readonly asker: Asker;
  /** The design as it was when the labels were asked for, with the settings of this print. */
  readonly design: AppStateRecord;
  readonly printer: PrinterRecord;
  readonly wanted: WantedLabels;
  /** The label was typed or scanned a moment ago: nobody has looked at it. */
  readonly isJustTyped?: boolean;
  /** Aborted when nobody waits for further labels. */
  readonly signal?: AbortSignal;
}
