/*
 * Offers the alignments in a menu that stays open and writes each choice as three settings. One
 * table, keyed by the value of textAlign, supplies names, icons and origins, and the order of its
 * keys is the order of the choices.
 */
import {
  type LucideIcon,
  TextAlignCenter,
  TextAlignEnd,
  TextAlignJustify,
  TextAlignStart,
} from 'lucide-react';
import { OrvDropHeader } from '../../widgets/OrvDropHeader';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { SettingsProps } from '../objectPanel';

interface Alignment {
  readonly name: string;
  readonly icon: LucideIcon;
  /** Where the text is then held. */
  readonly originX: string;
  readonly originY: string;
}

const alignments: Readonly<Record<string, Alignment>> = {
  left: { name: 'Left', icon: TextAlignStart, originX: 'left', originY: 'top' },
  center: { name: 'Center', icon: TextAlignCenter, originX: 'center', originY: 'center' },
  right: { name: 'Right', icon: TextAlignEnd, originX: 'right', originY: 'top' },
  justify: { name: 'Justify', icon: TextAlignJustify, originX: 'center', originY: 'top' },
};

/** Aligns the lines of the text with each other. */
export const TextAlignMenu = (props: SettingsProps) => {
  // A missing or unknown textAlign gets the icon of left, but no item is then marked as chosen.
  const { icon } = alignments[props.config.textAlign] ?? alignments.left!;
  return (
    <PanelMenu name="Alignment" icon={icon} opens="left" width={140} staysOpen>
      <OrvDropHeader>Alignment</OrvDropHeader>
      {Object.keys(alignments).map((textAlign) => (
        <TextAlignItem key={textAlign} textAlign={textAlign} {...props} />
      ))}
    </PanelMenu>
  );
};

const TextAlignItem = ({ textAlign, config, change }: SettingsProps & { textAlign: string }) => {
  const { name, icon: Icon, originX, originY } = alignments[textAlign]!;
  // The origin follows the alignment: Right sends textAlign right, then originX right and originY
  // top, which replaces the origin that was set before.
  const choose = () => {
    change('textAlign', textAlign);
    change('originX', originX);
    change('originY', originY);
  };
  return (
    <Choice icon={<Icon />} isChosen={config.textAlign === textAlign} onChoose={choose}>
      {name}
    </Choice>
  );
};
