/*
 * Shows the sliders for thickness and dashes while there is an outline to draw. They are bound by
 * field name, so the form needs `config` only to decide what to show. At thickness 0 the dash
 * slider goes away; an unset thickness counts as 1 and keeps it.
 */
import { HIDDEN_COLOR } from '../../render/colors';
import { FieldSlider } from '../../widgets/Slider';
import type { ObjectFormProps } from '../objectPanel';

interface StrokeFormProps extends Pick<ObjectFormProps, 'config'> {
  readonly isText?: boolean;
}

/**
 * A missing or empty key means no outline, just as HIDDEN_COLOR does.
 */
export const hasOutline = ({ strokeKey }: ObjectFormProps['config']): boolean =>
  Boolean(strokeKey) && strokeKey !== HIDDEN_COLOR;

/** How thick an outline or a line is, and how long its dashes are. */
export const StrokeForm = ({ config, isText = false }: StrokeFormProps) =>
  hasOutline(config) && (
    <>
      <FieldSlider
        name="strokeWidth"
        description="Thickness"
        min={0}
        max={isText ? 4 : 50}
        step={isText ? 0.05 : 1}
      />
      {(config.strokeWidth ?? 1) > 0 && (
        <FieldSlider name="strokeDash" description="Dash" min={0} max={50} step={1} resetValue={0} />
      )}
    </>
  );
