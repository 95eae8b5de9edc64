import { printsColors } from '../../model/labelForPrinter';
import { convertKeyToColor, isKeyCustomColor } from '../../render/colors';
import { useAppState } from '../../widgets/appStore';
import { ColorChip } from '../../widgets/ColorChip';
import { OrvDropHeader } from '../../widgets/OrvDropHeader';
import { Choice } from '../../widgets/PanelMenu';
import { useVariableInsertions } from '../useVariableInsertions';

interface ColorChoicesProps {
  /** The colour key that holds now. */
  readonly chosen: string | undefined;
  /** The colours that every design has: their keys and names. */
  readonly common: Readonly<Record<string, string>>;
  /** Offers no colours beyond those. */
  readonly isLimited?: boolean;
  /** Longer names of variables are cut. */
  readonly longestName?: number;
  readonly onChoose: (key: string) => void;
}

/** The colour with which "Custom Color" begins. */
const FIRST_CUSTOM_COLOR = '#000000';

/** What a colour menu offers: the design's colours, and in full colour any other, also by a variable. */
export const ColorChoices = ({
  chosen,
  common,
  isLimited = false,
  longestName = Number.POSITIVE_INFINITY,
  onChoose,
}: ColorChoicesProps) => {
  const design = useAppState(({ canvasRecord }) => canvasRecord.present);
  const variables = useVariableInsertions();
  const offersAll = useAppState(printsColors) && !isLimited;
  return (
    <>
      {Object.entries(common).map(([key, name]) => (
        <Choice
          key={key}
          icon={<ColorChip color={convertKeyToColor(key, design) ?? 'transparent'} />}
          isChosen={chosen === key}
          onChoose={() => onChoose(key)}
        >
          {name}
        </Choice>
      ))}
      {offersAll && (
        <Choice isChosen={isKeyCustomColor(chosen)} onChoose={() => onChoose(FIRST_CUSTOM_COLOR)}>
          Custom Color
        </Choice>
      )}
      {offersAll && variables.length > 0 && <OrvDropHeader>Variables</OrvDropHeader>}
      {offersAll &&
        variables.map(({ text, value }) => (
          <Choice key={value} isChosen={chosen === value} onChoose={() => onChoose(value)}>
            {text.length > longestName ? `${text.slice(0, longestName)}...` : text}
          </Choice>
        ))}
    </>
  );
};
