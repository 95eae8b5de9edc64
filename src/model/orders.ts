// An order is a data file in the batch folder of a design. Several computers may have that design open.

/** Lies in the folder, for all computers that print its orders. */
export const SHARED_ORDERS = '.tavrel-orders';

/** The file as a window has seen it. */
export interface OrderFile {
  readonly path: string;
  readonly size: number;
  readonly mtimeMs: number;
  readonly ctimeMs: number;
}

/** An order that the end of a program cut off; somebody has said how many of its labels came out. */
export interface OrderToGoOn extends OrderFile {
  readonly labelsOut: number;
}

/** What came out of an order that was cut off. */
export interface OrderOutcome {
  readonly text: string;
  /** How many labels that may be: two numbers when nobody knows it of the last ones, none when nothing is left. */
  readonly labelsOut: readonly number[];
}

/**
 * How far an order is: somebody has taken it, its labels are on their way to the printer, all of them came out, or some
 * did not and somebody was told. What lay in the folder when the user chose it is kept: it is no order.
 */
export type OrderState = 'taken' | 'printing' | 'printed' | 'stopped' | 'kept';

/** Rows that came out while their file was still being written. */
export interface PrintedRows {
  readonly count: number;
  readonly hash: number;
}

export interface OrderClaim {
  /** Null when the order is another one's, or has ended. */
  readonly claim: string | null;
  /** Whether it may still be given up by whoever has it. */
  readonly isElsewhere: boolean;
  /** Whether a program ended while the labels were on their way to the printer. Answered once. */
  readonly isInDoubt: boolean;
  readonly printed: PrintedRows | null;
}

/** What became of a file that lies in the folder when the design is opened. */
export type OrderPast = 'new' | 'announced' | 'elsewhere' | 'printed' | 'in doubt' | 'stopped' | 'kept';
