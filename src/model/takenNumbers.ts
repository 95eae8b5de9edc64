// Which serial numbers a print gets. Several computers may take numbers of one counter: what was reached is theirs together.

/** Texts hold whole numbers of any length. */
export interface WantedNumbers {
  /** Only numbers of one series follow each other; see `seriesOf`. */
  readonly series: string;
  /** The next new number, as far as the window knows. */
  readonly next: string;
  /** What somebody typed over it: a new beginning for all who share the design. */
  readonly typed: string | null;
  /** The beginning in which the counter has last counted, as far as the window knows. */
  readonly begun?: string;
  /** The beginning to which somebody sends it back, where `next` was the highest number. */
  readonly returnsTo?: string;
  readonly step: string;
  /** How many steps the print takes. */
  readonly steps: number;
  /** Numbers that another program has chosen for its labels. */
  readonly given: readonly string[];
}

export interface TakenNumbers {
  /** Another one than was wanted, once somebody has typed a new beginning. */
  readonly series: string;
  /** That beginning; none before somebody has typed one. */
  readonly begun?: string;
  /** On the first label. */
  readonly first: string;
  /** The next new number once all have printed. */
  readonly next: string;
}

/** `reached` is the next new number of the series, where one is known. */
export const takenNumbers = (wanted: WantedNumbers, reached: bigint | undefined): TakenNumbers => {
  const step = BigInt(wanted.step);
  const known = BigInt(wanted.next);
  const isFurther = reached !== undefined && (step < 0n ? reached < known : reached > known);
  let first = wanted.typed === null ? (isFurther ? reached : known) : BigInt(wanted.typed);
  // A program may count by itself. Its reprints use up nothing.
  for (const number of wanted.given) if (BigInt(number) === first) first += step;
  const next = first + step * BigInt(wanted.steps);
  return { series: wanted.series, first: String(first), next: String(next) };
};
