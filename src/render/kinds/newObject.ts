import { MM_IN_INCHES } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import type { CreationContext } from '../fabricSetup';
import { calculateLabelDimensions } from '../labelDimensions';

/** What the makers of a new object on the user's label are given. */
export interface LabelContext extends CreationContext {
  /** Type of the new object's record. */
  readonly type: string;
  readonly state: AppStateRecord;
}

const MARGIN_MM = 2;

/** The label's size in dots, and how far new objects stay off its edges. */
export const roomOnLabel = ({ labelConfig }: AppStateRecord) => {
  const { width, height } = calculateLabelDimensions(labelConfig);
  const margin = (MARGIN_MM / MM_IN_INCHES) * labelConfig.dpi;
  return { width, height, margin, innerWidth: width - 2 * margin, innerHeight: height - 2 * margin };
};
