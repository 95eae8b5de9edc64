import { MM_IN_INCHES } from '../../model/constants';
import { isAcrossHead, type Strips, unreachedStrips } from '../../model/misfit';
import type { AppStateRecord, LabelConfigRecord, PrinterRecord } from '../../model/records';
import type { CreationContext } from '../fabricSetup';
import { calculateLabelDimensions } from '../labelDimensions';

/** What the makers of a new object on the user's label are given. */
export interface LabelContext extends CreationContext {
  /** Type of the new object's record. */
  readonly type: string;
  readonly state: AppStateRecord;
}

const MARGIN_MM = 2;

/** Where new objects stand, in dots from the label's middle: off its edges, and where its printer reaches. */
export const roomOnLabel = ({ labelConfig, selectedPrinter }: AppStateRecord) => {
  const { width, height } = calculateLabelDimensions(labelConfig);
  const unreached = selectedPrinter ? stripsOf(labelConfig, selectedPrinter) : [];
  const off = (side: keyof Strips) =>
    Math.max(MARGIN_MM / MM_IN_INCHES, ...unreached.map((strips) => strips[side])) * labelConfig.dpi;
  const [left, top] = [off('left') - width / 2, off('top') - height / 2];
  const [right, bottom] = [width / 2 - off('right'), height / 2 - off('bottom')];
  return { left, top, bottom, innerWidth: right - left, innerHeight: bottom - top };
};

/** A label that is too wide will be turned. What stands on it then stays where it is. */
const stripsOf = (label: LabelConfigRecord, printer: PrinterRecord): readonly Strips[] => {
  const ways = isAcrossHead(label, printer) ? [label, { ...label, rotate: !label.rotate }] : [label];
  return ways.map((way) => unreachedStrips(way, printer));
};
