/** One printer, or two that share an interface: the rolls of a twin printer. */
export interface DymoKind {
  readonly protocol: 'classic' | 'tape' | 'numbered';
  readonly dpi: number;
  readonly rowBytes: number;
  /** Tape and other media without end. */
  readonly continuous: boolean;
  readonly interfaceId: number;
  readonly rolls: readonly DymoRoll[];
  /** Knows the command for the speed of labels. */
  readonly labelSpeed: boolean;
  readonly cutter: boolean;
}

export type DymoRoll = '' | 'Left' | 'Right';

const labels: DymoKind = {
  protocol: 'classic',
  dpi: 300,
  rowBytes: 84,
  continuous: false,
  interfaceId: 0,
  rolls: [''],
  labelSpeed: true,
  cutter: false,
};
const twin: DymoKind = { ...labels, rolls: ['Left', 'Right'] };
const numbered: DymoKind = { ...labels, protocol: 'numbered' };
const tape: DymoKind = { ...labels, protocol: 'tape', dpi: 180, rowBytes: 8, continuous: true };
const duo = (rowBytes: number): readonly DymoKind[] => [labels, { ...tape, rowBytes, interfaceId: 1 }];

/** By product id. All that are not here print labels. */
const kinds: Readonly<Record<number, readonly DymoKind[]>> = {
  23: duo(12),
  29: duo(16),
  35: duo(16),
  24: [twin],
  34: [twin],
  31: [{ ...labels, rowBytes: 156, labelSpeed: false }],
  39: [numbered],
  40: [numbered],
  41: [numbered],
  42: [numbered],
  4097: [],
  4098: [tape],
  4105: [{ ...numbered, dpi: 180, rowBytes: 32, continuous: true, cutter: true }],
};

/** What a device is, in the order of its interfaces. Nothing for one that is no printer. */
export const kindsOf = (pid: number): readonly DymoKind[] => (pid >= 0x8000 ? [] : (kinds[pid] ?? [labels]));
