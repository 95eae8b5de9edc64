import type { Values } from '../../lib/values';
import { HIDDEN_COLOR, INK_COLOR, isKeyCustomColor, LABEL_COLOR } from '../../render/colors';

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
