import { ArrowLeftRight, CircleArrowDown, CircleArrowRight, RotateCcw, RotateCw, Smile } from 'lucide-react';
import type { HTMLAttributes, ReactElement } from 'react';
import { AnchorDropdown } from '../../widgets/AnchorDropdown';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { useField, useForm } from '../../widgets/form/FormScope';
import { changeField, formValues } from '../../widgets/form/forms';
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
  <OrvPopper on="hover" position="top center" content={text}>
    {children}
  </OrvPopper>
);

/** How the label leaves the printer, and by which side its objects are held. */
export const LabelOrientation = () => {
  const form = useForm();
  const { dispatch, getState } = useAppStore();
  const { fixesWidth, fixesHeight } = usePrinterMedia();
  const rotate = useField('rotate');
  const upsideDown = useField('rotate180');
  const origin = useAppState(({ labelConfig }) => labelConfig);
  const change = (key: string, value: unknown) => dispatch(changeField(form, key, value));
  const isFixed = fixesWidth || fixesHeight;
  const swap = () => {
    const { widthMeasure, heightMeasure } = formValues(form, getState());
    change('widthMeasure', heightMeasure);
    change('heightMeasure', widthMeasure);
  };
  const turn = () => {
    rotate.change(!rotate.value);
    swap();
  };
  return (
    <>
      <div className="section-heading">Orientation</div>
      <ControlRow isLarge name="Orientation">
        <Explained text="The arrow is the direction the label ejects from the printer. Click to change the direction.">
          <RowButton
            icon={rotate.value ? CircleArrowRight : CircleArrowDown}
            name="Direction"
            disabled={isFixed}
            onClick={() => rotate.change(!rotate.value)}
          />
        </Explained>
        <Explained text="Rotate the label and maintain direction.">
          <RowButton icon={rotate.value ? RotateCw : RotateCcw} name="Rotate" onClick={turn} />
        </Explained>
        <Explained text="Swap the label's height and width.">
          <RowButton icon={ArrowLeftRight} name="Swap" disabled={isFixed} onClick={swap} />
        </Explained>
        <Explained text={upsideDown.value ? 'Print the label upside down.' : 'Print the label normally.'}>
          <RowButton
            icon={Smile}
            name="Upside Down"
            isOn={upsideDown.value}
            className={upsideDown.value ? styles.upsideDown : ''}
            onClick={() => upsideDown.change(!upsideDown.value)}
          />
        </Explained>
        <OrvPopper
          on="hover"
          position="top right"
          content="Relative placement of objects when label is resized."
        >
          <div>
            <AnchorDropdown isExplained title="Anchor" config={origin} change={change} />
          </div>
        </OrvPopper>
      </ControlRow>
    </>
  );
};
