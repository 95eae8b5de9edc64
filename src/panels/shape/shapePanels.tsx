/*
 * Puts together the settings of shapes, squares, drawings and lines from shared forms. The panels
 * build on one another: a square is a shape with roundness on top, and a line is a drawing with an
 * anchor below. A change to the shape's or the drawing's forms therefore reaches the other panel
 * too, and a panel has to be declared before the one that spreads it.
 */
import { AnchorDropdown, AnchorTitle } from '../../widgets/AnchorDropdown';
import { ControlRow } from '../../widgets/ControlRow';
import { FieldSlider } from '../../widgets/Slider';
import { CustomLineColor } from '../colors/CustomColor';
import { DrawStrokeForm } from '../colors/DrawStrokeForm';
import { FillAndStrokeForm } from '../colors/FillAndStrokeForm';
import { StrokeForm } from '../colors/StrokeForm';
import { anySize, type ObjectFormProps, type ObjectPanel } from '../objectPanel';

/**
 * A panel lists components and not their props, so the extra one is bound here.
 */
const ShapeColors = (props: ObjectFormProps) => <FillAndStrokeForm {...props} hasInlineStroke />;

export const AnchorForm = ({ config, change }: ObjectFormProps) => (
  <ControlRow name="Place">
    <AnchorDropdown title={AnchorTitle} config={config} change={change} />
  </ControlRow>
);

/** The radius of a square's corners, as a part of its longer side. */
const RoundnessForm = () => (
  <FieldSlider
    name="roundness"
    description="Roundness"
    min={0}
    max={0.5}
    step={0.01}
    resetValue={0}
    formatDisplayValue={(value) => `${Math.round(value * 2000) / 10}%`}
  />
);

export const shapePanel: ObjectPanel = { sizes: anySize, forms: [StrokeForm, ShapeColors, AnchorForm] };

/**
 * `forms` must follow the spread, or the shape's own list would replace it. The roundness runs to
 * 0.5 but shows as twice that part: 0.5 reads 100%, and 0.01 reads 2%.
 */
export const squarePanel: ObjectPanel = { ...shapePanel, forms: [RoundnessForm, ...shapePanel.forms] };

export const drawingPanel: ObjectPanel = {
  sizes: anySize,
  forms: [StrokeForm, DrawStrokeForm, CustomLineColor],
};

/**
 * The text given for the height both bars typing it and says why.
 */
export const linePanel: ObjectPanel = {
  sizes: {
    width: true,
    height: 'Line height is stroke thickness — use the Stroke Width control.',
  },
  forms: [...drawingPanel.forms, AnchorForm],
};
