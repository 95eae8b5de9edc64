import { convertTruthyShowHideStringToBoolean } from '../lib/booleanWords';

/**
 * A print command on its way to the window of its design. Other programs wrote it and not every road checks it,
 * so each field may hold anything until the window has read it.
 */
export interface CommandPayload {
  /** What a link asks for; the window prints whatever it says. */
  readonly command?: unknown;
  /** The design's name as the caller gave it; null once `file` stands for it. */
  readonly design?: unknown;
  /** Path of the design to print. */
  readonly file?: unknown;
  /** Values by variable name for one label, or a list of them. */
  readonly variables?: unknown;
  /** Data rows in the language of row texts. */
  readonly rows?: unknown;
  readonly copies?: unknown;
  readonly sets?: unknown;
  /** Places to leave empty on the first sheet page. */
  readonly skip?: unknown;
  /** "Preview", "system-" and a name, "default", a nickname or an id. */
  readonly printer?: unknown;
  /** What happens to the window: show, hide, minimize or none. */
  readonly window?: unknown;
  readonly rotate?: unknown;
  readonly ignoreWarnings?: unknown;
  readonly reloadData?: unknown;
  readonly tuneX?: unknown;
  readonly tuneY?: unknown;
  /** By which its sender knows it. Its window gets the command's id here, under which its labels print. */
  readonly requestRef?: unknown;
  /** It came over the network. */
  readonly isForeign?: boolean;
  /** Its sender gets the label's picture in place of a print. */
  readonly wantsPicture?: boolean;
}

/** What is wrong with the variables of a command; its sender may have it printed all the same. */
export class CommandWarning extends Error {}

/** Variables may carry pictures as text. A longer command would only hold up all others. */
export const MOST_COMMAND_BYTES = 20 * 1024 * 1024;

/** Takes off the quotes by which a caller protects a text, and reads the words for yes and no. */
export const normalizePrintPayload = (payload: CommandPayload): CommandPayload => ({
  ...payload,
  ...Object.fromEntries(
    (['design', 'file', 'printer', 'rows'] as const)
      .filter((name) => name in payload)
      .map((name) => [name, unquoted(payload[name])]),
  ),
  rotate: switchOf(payload.rotate),
  ignoreWarnings: switchOf(payload.ignoreWarnings),
});

const unquoted = (value: unknown): unknown =>
  typeof value === 'string' ? value.replace(/^"(.*)"$/s, '$1').replace(/^'(.*)'$/s, '$1') : value;

const switchOf = (value: unknown): boolean | null =>
  value === null ? null : convertTruthyShowHideStringToBoolean(value);
