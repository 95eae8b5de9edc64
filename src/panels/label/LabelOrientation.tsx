/*
 * Offers a row of buttons over the label's form values: `rotate` for the direction in which it
 * leaves the printer, the two measures, `rotate180` and the anchor. The row has no state of its
 * own; it reads the values of the present render and writes new ones through `change`. Direction
 * and Swap are disabled once the media fix a side, while Rotate, which does both at once, stays
 * enabled.
 */
import { ArrowLeftRight, CircleArrowDown, CircleArrowRight, RotateCcw, RotateCw, Smile } from 'lucide-react';
import type { HTMLAttributes, ReactElement } from 'react';
import { AnchorDropdown } from '../../widgets/AnchorDropdown';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { useFormValues } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './label.module.css';
import { usePrinterMedia } from './usePrinterMedia';

const Explained = ({
  text,
  children,
}: {
  text: string;
  children: ReactElement<HTMLAttributes<HTMLElement>>;
}) => (
  <OrvPopper position="top center" content={text}>
    {children}
  </OrvPopper>
);

/** How the label leaves the printer, and by which side its objects are held. */
export const LabelOrientation = () => {
  const { values, change } = useFormValues();
  const { rotate, rotate180, widthMeasure, heightMeasure } = values;
  const { fixesWidth, fixesHeight } = usePrinterMedia();
  // One fixed side is enough, because a swap would exchange it with the free one.
  const isFixed = fixesWidth || fixesHeight;
  const changeDirection = () => change('rotate', !rotate);
  // Both measures were read at render, so the second call still writes the old width after the
  // first has replaced it. A label of 4 by 6 becomes 6 by 4; reading the form again between the
  // calls could give 6 by 6.
  const swap = () => {
    change('widthMeasure', heightMeasure);
    change('heightMeasure', widthMeasure);
  };
  // Flipping the direction together with the measures keeps the side across the paper. A label of
  // 4 by 6 that leaves downwards is 4 across; afterwards it is 6 by 4 and leaves to the right,
  // still 4 across. Either change alone would make it 6 across, which media with a fixed side rule
  // out.
  const turn = () => {
    changeDirection();
    swap();
  };
  return (
    <>
      <div className="section-heading">Orientation</div>
      <ControlRow isLarge name="Orientation">
        <Explained text="The arrow is the direction the label ejects from the printer. Click to change the direction.">
          <RowButton
            icon={rotate ? CircleArrowRight : CircleArrowDown}
            name="Direction"
            disabled={isFixed}
            onClick={changeDirection}
          />
        </Explained>
        <Explained text="Rotate the label and maintain direction.">
          <RowButton icon={rotate ? RotateCw : RotateCcw} name="Rotate" onClick={turn} />
        </Explained>
        <Explained text="Swap the label's height and width.">
          <RowButton icon={ArrowLeftRight} name="Swap" disabled={isFixed} onClick={swap} />
        </Explained>
        <Explained text={rotate180 ? 'Print the label upside down.' : 'Print the label normally.'}>
          <RowButton
            icon={Smile}
            name="Upside Down"
            isOn={rotate180}
            className={rotate180 ? styles.upsideDown : ''}
            onClick={() => change('rotate180', !rotate180)}
          />
        </Explained>
        <OrvPopper position="top right" content="Relative placement of objects when label is resized.">
          <div>
            <AnchorDropdown isExplained title="Anchor" config={values} change={change} />
          </div>
        </OrvPopper>
      </ControlRow>
    </>
  );
};
