/*
 * Lays out one row of style controls: the markup buttons, the alignment menu and the anchor
 * dropdown. The markup buttons keep no state: they light up from tags found in the text, and a
 * click only reports a new value for the signal setting. A curved text gets the arc version of the
 * anchor dropdown, without its middle button.
 */
import { Button } from '@mantine/core';
import { Bold, Italic, type LucideIcon, Underline } from 'lucide-react';
import { MARKUP_HELP } from '../../lib/links';
import { AnchorDropdown, AnchorTitle, ArcTitle } from '../../widgets/AnchorDropdown';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { ObjectFormProps } from '../objectPanel';
import { TextAlignMenu } from './TextAlignMenu';

interface Markup {
  /** A change of this setting puts the tags into the text or takes them out; its value means nothing. */
  readonly signal: string;
  readonly tag: string;
  readonly name: string;
  readonly icon: LucideIcon;
}

/**
 * A tag has to be lower case to be found, since the text is lowered before the search, and unique,
 * since it is the React key too.
 */
const markups: readonly Markup[] = [
  { signal: 'fontWeight', tag: 'b', name: 'Bold', icon: Bold },
  { signal: 'fontStyle', tag: 'i', name: 'Italic', icon: Italic },
  { signal: 'underline', tag: 'u', name: 'Underline', icon: Underline },
];

/** How the letters look, and by which side the text is held. */
export const StyleForm = ({ config, change }: ObjectFormProps) => {
  // A missing text becomes an empty one and lights nothing. A button needs both the opening and
  // the closing tag to light up.
  const text = String(config.text ?? '').toLowerCase();
  // Each click sends a fresh UUID, so two clicks in a row still count as two changes.
  return (
    <ControlRow name="Style">
      {markups.map(({ signal, tag, name, icon }) => (
        <OrvPopper
          key={tag}
          hoverable
          position="bottom center"
          content={
            <>
              <div className="section-heading">{name} Uses Markup</div>
              <Button component="a" href={MARKUP_HELP} variant="light" fullWidth>
                Learn More
              </Button>
            </>
          }
        >
          <RowButton
            icon={icon}
            name={name}
            isOn={text.includes(`<${tag}>`) && text.includes(`</${tag}>`)}
            onClick={() => change(signal, crypto.randomUUID())}
          />
        </OrvPopper>
      ))}
      <TextAlignMenu config={config} change={change} />
      {config.curved === true ? (
        <OrvPopper instantShow position="bottom right" content="Anchors Control Arc Shape">
          <div>
            <AnchorDropdown isExplained title={ArcTitle} hideMiddleButton config={config} change={change} />
          </div>
        </OrvPopper>
      ) : (
        <AnchorDropdown title={AnchorTitle} config={config} change={change} />
      )}
    </ControlRow>
  );
};
