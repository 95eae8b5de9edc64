import type { Values } from '../../lib/values';
import { HIDDEN_COLOR, INK_COLOR, isKeyCustomColor, LABEL_COLOR } from '../../render/colors';
import { PanelMenu } from '../../widgets/PanelMenu';
import type { ObjectFormProps } from '../objectPanel';
import { ColorChoices } from './ColorChoices';
import { CustomLineColor, FillCustomColor } from './CustomColor';
import styles from './colors.module.css';
import { FillForm } from './FillForm';
import { hasOutline, StrokeForm } from './StrokeForm';

interface FillAndStrokeProps extends ObjectFormProps {
  readonly isText?: boolean;
  /** The outline's thickness stands above, not in the menu. */
  readonly hasInlineStroke?: boolean;
}

const outlines = { [HIDDEN_COLOR]: 'None', [INK_COLOR]: 'Ink Color', [LABEL_COLOR]: 'Label Color' };

/** Chooses the colours of the inside and of the outline. */
export const FillAndStrokeForm = (props: FillAndStrokeProps) => {
  const { config, change, isText = false, hasInlineStroke = false } = props;
  const chooseOutline = (strokeKey: string) => {
    for (const [key, value] of Object.entries(outlineSettings(strokeKey, config, isText))) change(key, value);
  };
  return (
    <>
      <div className={styles.pair}>
        <FillForm config={config} change={change} />
        <PanelMenu
          name="Outline"
          opens="left"
          controls={hasOutline(config) && !hasInlineStroke && <StrokeForm config={config} isText={isText} />}
        >
          <ColorChoices
            chosen={config.strokeKey}
            common={outlines}
            longestName={20}
            onChoose={chooseOutline}
          />
        </PanelMenu>
      </div>
      <FillCustomColor config={config} change={change} />
      <CustomLineColor config={config} change={change} />
    </>
  );
};

/** With an outline in one of the design's colours, the inside takes the other, so that both can be seen. */
export const outlineSettings = (strokeKey: string, { fillKey }: Values, isText: boolean): Values => {
  const contrast = { [HIDDEN_COLOR]: INK_COLOR, [INK_COLOR]: LABEL_COLOR, [LABEL_COLOR]: INK_COLOR }[
    strokeKey
  ];
  if (!contrast) return { strokeKey };
  const width = isText ? 1 : 4;
  return {
    ...(!isKeyCustomColor(fillKey) && { fillKey: contrast }),
    strokeKey,
    strokeWidth: strokeKey === HIDDEN_COLOR ? 0 : width,
  };
};
