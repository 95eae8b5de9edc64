/*
 * Asks for the label's width and height and, unless the media rule it out, whether the label is
 * continuous and with which margins. What the printer media settle comes first: a side that they
 * fix is disabled, and the user decides about `continuous` only where it is null. Enter moves the
 * focus between the two sides through a pair of refs.
 */
import { useRef } from 'react';
import { CheckboxField } from '../../widgets/CheckboxField';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { MeasureField } from './MeasureField';
import { settleEdge, settleMargin } from './measures';
import { usePrinterMedia } from './usePrinterMedia';

/** How large the label is, and whether the printer cuts it to its content. */
export const LabelSize = () => {
  const width = useRef<HTMLInputElement>(null);
  const height = useRef<HTMLInputElement>(null);
  const { fixesWidth, fixesHeight, continuous } = usePrinterMedia();
  // Changes captions only, not the fields behind them. On a turned label the paper runs along the
  // width, so the texts say 'Continuous Width', 'Right' and 'left', yet 'Right' still writes
  // `marginBottomMeasure`.
  const isTurned = useField('rotate').value;
  // Not enough alone to show the margins: a tick may remain in the form while the media say
  // `continuous` is false, and then the media win.
  const isContinuous = useField('userContinuous').value;
  // With null the user ticks the box, and the margins follow it. With true both checkboxes are
  // locked and the margins show whatever the form holds.
  const decides = continuous !== null;
  return (
    <>
      <MeasureField
        name="widthMeasure"
        leftLabel="Width"
        placeholder="Size"
        settle={settleEdge}
        disabled={fixesWidth}
        isUnitPassedOver={!fixesHeight}
        inputRef={width}
        onEnter={() => height.current?.focus()}
      />
      <MeasureField
        name="heightMeasure"
        leftLabel="Height"
        placeholder="Size"
        settle={settleEdge}
        disabled={fixesHeight}
        inputRef={height}
        onEnter={() => width.current?.focus()}
      />
      {continuous !== false && (
        <OrvPopper content="Continuous labels are cut to size by the printer.">
          <div>
            <CheckboxField
              name="userContinuous"
              label={`Continuous ${isTurned ? 'Width' : 'Height'}`}
              disabled={decides}
            />
          </div>
        </OrvPopper>
      )}
      {continuous !== false && (continuous || isContinuous) && (
        <>
          <div className="section-heading">Margins</div>
          <MeasureField
            name="marginBottomMeasure"
            leftLabel={isTurned ? 'Right' : 'Bottom'}
            placeholder="None"
            settle={settleMargin}
          />
          <CheckboxField
            name="marginTopMultiplier"
            label={`Add ${isTurned ? 'left' : 'top'} margin for fold`}
            on={1}
            off={0}
            disabled={decides}
          />
        </>
      )}
    </>
  );
};
