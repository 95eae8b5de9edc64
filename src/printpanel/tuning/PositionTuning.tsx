import { GAP_AS_BLINE, GAP_DISTANCE } from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { OptionCheckbox } from '../OptionCheckbox';
import { OffsetField } from './OffsetField';
import { offeredOffsets } from './offeredOffsets';

/** Where the print lies on the medium, and where the printer stops and looks for the next label. */
export const PositionTuning = () => {
  const selectedPrinter = useAppState((state) => state.selectedPrinter);
  const labelConfig = useAppState((state) => state.labelConfig);
  const offered = offeredOffsets({ selectedPrinter, labelConfig });
  return (
    <>
      {offered.some(({ moves }) => moves) && <h3 className="section-heading">Position</h3>}
      {offered.map((offset) => (
        <OffsetField key={offset.name} {...offset} />
      ))}
      {offered.some(({ name }) => name === GAP_DISTANCE) && <OptionCheckbox name={GAP_AS_BLINE} />}
    </>
  );
};
