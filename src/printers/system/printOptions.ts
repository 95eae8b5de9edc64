/*
 * Turns a document and the driver's offered options into the flat string options of one print job.
 * Paper size is handled apart from the rest, because it may leave either as the driver's PageSize
 * or as a media size in millimetres. The other options take the user's choice if this driver
 * offers it.
 */
import { roundToPrecision } from '../../lib/numbers';
import type { Values } from '../../lib/values';
import { CUPS_CUSTOM_PAPER_PREFIX, CUPS_DRIVER_OPTIONS, MM_IN_INCHES } from '../../model/constants';
import type { DriverOptionMap } from '../../model/driverOptions';
import type { FinishedDocument } from '../groups';
import type { MacPaper } from './macPapers';

type PrintOptions = Readonly<Record<string, string>>;

/** The options of a print: the user's choices where the driver offers them, else the driver's present ones. */
export const printOptions = (
  document: FinishedDocument,
  offered: DriverOptionMap,
  papers: readonly MacPaper[],
): PrintOptions => {
  // 4 inches become 101.6 mm; rounding keeps floating-point tails out of the size's text.
  const [width, height] = [document.width, document.height].map((inches) =>
    roundToPrecision(inches * MM_IN_INCHES, 3),
  );
  const chosen: Values = document.config[CUPS_DRIVER_OPTIONS] ?? {};
  const { PageSize, ...others } = offered;
  const taken = Object.entries(others).flatMap(([option, choices]) => {
    const present = Object.keys(choices).find((choice) => choices[choice]);
    // Choices saved for another printer may name values unknown here: MediaType "Cloth" falls back
    // to the present "Paper". Options that this driver lacks are not looked at, since the loop
    // runs over the offered ones.
    const choice = Object.hasOwn(choices, chosen[option]) ? chosen[option] : present;
    // With no valid choice and no present one, the option is left out and the queue decides.
    return choice === undefined ? [] : [[option, String(choice)]];
  });
  return {
    copies: String(document.copies),
    collate: 'true',
    'orientation-requested': document.isPortrait ? '3' : '4',
    EPLWTapeLength: String(height),
    // A queue may have sides of its own, which its driver knows nothing of.
    sides: sidesOf[Object.fromEntries(taken).Duplex ?? ''] ?? 'one-sided',
    ...paperOption(chosen.PageSize, { PageSize, papers, label: `${width}x${height}` }),
    ...Object.fromEntries(taken),
  };
};

/** By the driver's names. */
const sidesOf: PrintOptions = {
  DuplexNoTumble: 'two-sided-long-edge',
  DuplexTumble: 'two-sided-short-edge',
};

interface Papers {
  readonly PageSize: DriverOptionMap[string] | undefined;
  readonly papers: readonly MacPaper[];
  /** In millimetres. */
  readonly label: string;
}

const paperOption = (choice: unknown, { PageSize, papers, label }: Papers): PrintOptions => {
  // The user's papers come first: their prefixed ids are also among the offered sizes, but mean
  // nothing to the driver.
  const paper = papers.find(({ id }) => choice === CUPS_CUSTOM_PAPER_PREFIX + id);
  if (paper) {
    console.info(`printPDF using macOS custom paper ${paper.name} ${paper.widthMm}x${paper.heightMm}mm`);
    return { media: `Custom.${paper.widthMm}x${paper.heightMm}mm` };
  }
  const isOffered =
    typeof choice === 'string' && choice !== 'Custom' && PageSize && Object.hasOwn(PageSize, choice);
  // The offered sizes may come from a cache and still list a paper that has since been removed.
  // Such an id gets the label's own size instead.
  const isOldPaper = String(choice).startsWith(CUPS_CUSTOM_PAPER_PREFIX);
  return isOffered && !isOldPaper ? { PageSize: choice } : { media: `Custom.${label}mm` };
};
