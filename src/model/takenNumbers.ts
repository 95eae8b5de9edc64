// Which serial numbers a print gets. Several computers may take numbers of one counter: what was reached is theirs together.

/** Texts hold whole numbers of any length. */
export interface WantedNumbers {
  /** Only numbers of one series follow each other; see `seriesOf`. */
  readonly series: string;
  /** The next new number, as far as the window knows. */
  readonly next: string;
  /** What somebody typed over it: this one prints, also when it has printed before. */
  readonly typed: string | null;
  readonly step: string;
  /** How many steps the print takes. */
  readonly steps: number;
  /** Numbers that another program has chosen for its labels. */
  readonly given: readonly string[];
}

export interface TakenNumbers {
  /** On the first label. */
  readonly first: string;
  /** The first one that has never printed. */
  readonly fresh: string;
  /** The next new number once all have printed. */
  readonly next: string;
}

/** `reached` is the next new number of the series, where one is known. */
export const takenNumbers = (wanted: WantedNumbers, reached: bigint | undefined): TakenNumbers => {
  const step = BigInt(wanted.step);
  const further = (a: bigint, b: bigint) => ((step < 0n ? a > b : a < b) ? b : a);
  const known = BigInt(wanted.next);
  let next = reached === undefined ? known : further(known, reached);
  // A program may count by itself. Its reprints use up nothing.
  for (const number of wanted.given) if (BigInt(number) === next) next += step;
  const first = wanted.typed === null ? next : BigInt(wanted.typed);
  const fresh = wanted.steps === 0 ? next : further(first, next);
  const after = further(first + step * BigInt(wanted.steps), fresh);
  return { first: String(first), fresh: String(fresh), next: String(wanted.steps === 0 ? next : after) };
};
