import { useAppState } from '../../widgets/appStore';
import { OptionCheckbox } from '../OptionCheckbox';
import { checks } from '../options';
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
      {checks
        .filter(({ ability }) => ability && selectedPrinter?.defaultConfig[ability])
        .map(({ name }) => (
          <OptionCheckbox key={name} name={name} />
        ))}
    </>
  );
};
