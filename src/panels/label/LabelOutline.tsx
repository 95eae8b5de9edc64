/*
 * Shows just the inputs that the label's present outline has a use for. `outlineOf` turns the
 * label configuration into flags, and each flag opens its own part: a warning, a measure, the
 * curve slider or the SVG text. The inputs write to the form by field name, and the measures all
 * pass through `settleOutline`. With no flag set, nothing is drawn.
 */
import { Alert, UnstyledButton } from '@mantine/core';
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { SUPPORT_EMAIL } from '../../lib/identity';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { FieldSlider } from '../../widgets/Slider';
import { TextValueField } from '../../widgets/TextValueField';
import { percentOfRadius } from './LabelStyle';
import styles from './label.module.css';
import { MeasureField } from './MeasureField';
import { settleOutline } from './measures';
import { outlineOf } from './outline';

/** The measures of an outline that is no plain rectangle. */
export const LabelOutline = () => {
  // The flags are worked out at each render and not stored, so fields come and go with the
  // configuration. `isSplit` changes only a caption: 'Split' and 'Bar Width' both write
  // `shape.barWidth`. The S-curve is kept under `shape.tWidth`.
  const outline = outlineOf(useAppState(({ labelConfig }) => labelConfig));
  return (
    <>
      {outline.isTooShort && (
        <Alert color="yellow">Barbell requires a label be at least twice as long as it is short.</Alert>
      )}
      {outline.barWidth && (
        <MeasureField
          name="shape.barWidth"
          leftLabel={outline.isSplit ? 'Split' : 'Bar Width'}
          placeholder="None"
          settle={settleOutline}
        />
      )}
      {outline.barHeight && (
        <MeasureField
          name="shape.barHeight"
          leftLabel="Bar Height"
          placeholder="None"
          settle={settleOutline}
        />
      )}
      {outline.sCurve && (
        <MeasureField name="shape.tWidth" leftLabel="S-Curve" placeholder="None" settle={settleOutline} />
      )}
      {outline.insideCurve && (
        <FieldSlider
          name="shape.inRadiusPercent"
          description="Inside Curve"
          default={0}
          min={0}
          max={0.5}
          step={0.01}
          formatDisplayValue={percentOfRadius}
        />
      )}
      {outline.isCustom && <SvgShape />}
    </>
  );
};

/**
 * Starts folded and keeps that state to itself. It is mounted only for a custom outline, so
 * changing to another outline and back folds it again.
 */
const SvgShape = () => {
  const [isOpen, setOpen] = useState(false);
  // Called outside the folded part, since a hook can't depend on `isOpen`. The text belongs to the
  // form's `backgroundImage` field and not to this component.
  const field = useField('backgroundImage');
  const Arrow = isOpen ? ChevronDown : ChevronRight;
  return (
    <div>
      <UnstyledButton className={styles.svgTitle} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <Arrow />
        SVG Shape
      </UnstyledButton>
      {isOpen && (
        <>
          <TextValueField field={field} placeholder="Paste raw SVG text..." />
          <Alert color="yellow" className={styles.svgNote}>
            SVG will be scaled to the largest label edge. Please write to {SUPPORT_EMAIL} for help.
          </Alert>
        </>
      )}
    </div>
  );
};
