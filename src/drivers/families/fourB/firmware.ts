// The firmware that comes with the application for each tovik model.

interface Firmware {
  /** Names the firmware, also in the status of a printer that runs it. */
  readonly checksum: string;
  /** Begins the digest of the file; only part of the file's name. */
  readonly md5: string;
  readonly model: string;
  readonly version: number;
  readonly notes: string;
  /** Offered only while developing. */
  readonly dev: boolean;
  readonly features: readonly string[];
}

export const TOVIK_FEATURE_CONTINUE_FROM_ERROR = 'TOVIK_FEATURE_CONTINUE_FROM_ERROR';
export const TOVIK_FEATURE_NETWORKING = 'TOVIK_FEATURE_NETWORKING';

const firmware = (
  model: string,
  version: number,
  checksum: string,
  md5: string,
  notes: string,
  ...features: string[]
): Firmware => ({ checksum, md5, model, version, notes, dev: false, features });

const resumes = TOVIK_FEATURE_CONTINUE_FROM_ERROR;
const all: readonly Firmware[] = [
  firmware('300v1', 1, '08D8E4E6', '7680fa19', 'initial release'),
  firmware('300v1', 2, '09052EF9', 'b62bb8f3', 'improved calibration', resumes),
  firmware('300v2', 1, '090850DA', 'f95012', 'pre-release', resumes),
  firmware('300v2', 2, '09370946', '02ab03', 'initial release', resumes),
  firmware('300x1', 1, '08BC7EF1', 'unknown', 'initial release'),
  firmware('300x1', 2, '08D16BAC', '11235a', 'improved calibration', resumes),
];

/** Stands for the version of firmware that did not come with the application. */
export const FIRMWARE_UNKNOWN = 'FIRMWARE_UNKNOWN';

/** All firmware of a model, oldest first; none for a model that is not known. */
export const firmwareOf = (model: string | null): readonly Firmware[] =>
  all.filter((each) => each.model === model);

/** What a printer can do by its firmware. */
export const runningFirmware = (
  model: string | null,
  checksum: string | null,
): { readonly version: string | null; readonly features: readonly string[] } => {
  const known = firmwareOf(model);
  if (!checksum || known.length === 0) return { version: null, features: [] };
  const running = known.find((each) => each.checksum === checksum);
  return { version: String(running?.version ?? FIRMWARE_UNKNOWN), features: running?.features ?? [] };
};

/** What a printer is offered in place of its firmware: the newest, or anything while developing. */
export const upgradesFrom = (
  model: string | null,
  checksum: string | null,
  developing: boolean,
): readonly Firmware[] => {
  const known = firmwareOf(model);
  if (!checksum) return [];
  const newest = Math.max(...known.map(({ version }) => version));
  return known.filter(
    (each) => each.checksum !== checksum && (developing || (each.version === newest && !each.dev)),
  );
};

export const TovikFirmwareFilePath = ({ model, version, checksum, md5 }: Firmware): string =>
  `${model}-REV-${version}-${checksum}-${md5}.BIN`;
