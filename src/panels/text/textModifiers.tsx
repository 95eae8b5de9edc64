/*
 * Builds the buttons that set how a text is modified. Most of them wrap ModifierButton, which
 * reads one setting from config, flips it on a click and asks the wrapper's help for the popup.
 * SubstringButton stands apart: its click only opens a popup with an input. Nothing is remembered
 * here, so a button changes its look only when a new config comes in.
 */
import { Checkbox, TextInput } from '@mantine/core';
import { ArrowDownAZ, Ellipsis, Eraser, FlipVertical2, type LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { RowButton } from '../../widgets/ControlRow';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { SettingsProps } from '../objectPanel';
import styles from './text.module.css';

// What is done to a text before it is printed; its own words stay as they are.

interface ModifierButtonProps extends SettingsProps {
  /**
   * The key in config that is both read and flipped.
   */
  readonly setting: string;
  readonly name: string;
  readonly icon: LucideIcon;
  /** What holds now, and what the next click does. */
  readonly help: (isOn: boolean) => ReactNode;
}

const ModifierButton = ({ setting, name, icon, help, config, change }: ModifierButtonProps) => {
  // A missing setting counts as off, so the first click sends true.
  const isOn = config[setting] === true;
  return (
    <OrvPopper
      // A click changes what it says, and brings more to set.
      on={['hover', 'click']}
      hoverable
      hideOnScroll
      position="top center"
      content={help(isOn)}
    >
      <RowButton icon={icon} name={name} isOn={isOn} onClick={() => change(setting, !isOn)} />
    </OrvPopper>
  );
};

/**
 * The fixed props come after the spread ones, so a caller can't replace the setting or the name.
 */
export const CapitalizeButton = (props: SettingsProps) => (
  <ModifierButton
    {...props}
    setting="capitalize"
    name="Capitalize"
    icon={ArrowDownAZ}
    help={(isOn) => (isOn ? 'Click to not capitalize' : 'Click to capitalize')}
  />
);

export const MirrorButton = (props: SettingsProps) => (
  <ModifierButton
    {...props}
    setting="mirror"
    name="Mirror"
    icon={FlipVertical2}
    help={(isOn) => (isOn ? 'Click to not mirror' : 'Click to mirror')}
  />
);

export const RemoveEmptyLinesButton = (props: SettingsProps) => {
  const { config, change } = props;
  // Read here because help is told only about the main setting. The checkbox shows while removal
  // is on, and the button's own click sends removeEmptyLines alone, not this one.
  const ignoresPunctuation = config.removeEmptyLinesIgnorePunct === true;
  return (
    <ModifierButton
      {...props}
      setting="removeEmptyLines"
      name="Remove empty lines"
      icon={Eraser}
      help={(isOn) =>
        isOn ? (
          <>
            <div>Empty lines will be removed.</div>
            <Checkbox
              my={8}
              label="Ignore punctuation"
              checked={ignoresPunctuation}
              onChange={() => change('removeEmptyLinesIgnorePunct', !ignoresPunctuation)}
            />
            <div>Click to print empty lines.</div>
          </>
        ) : (
          <>
            <div>Empty lines will be printed.</div>
            <div>Click to remove empty lines.</div>
          </>
        )
      }
    />
  );
};

/**
 * There is no separate switch: the button is lit while the string has characters, and emptying the
 * input turns it off.
 */
export const SubstringButton = ({ config, change }: SettingsProps) => {
  // Anything but a string becomes empty, which keeps the input controlled from its first render.
  const substring = typeof config.substring === 'string' ? config.substring : '';
  return (
    <OrvPopper
      on="click"
      hideOnScroll
      position="top center"
      content={
        <>
          <div className="section-heading">Substring</div>
          <TextInput
            aria-label="Substring"
            value={substring}
            onChange={({ currentTarget }) => change('substring', currentTarget.value)}
          />
          <div className="section-heading">Examples</div>
          <dl className={styles.examples}>
            <dt>1,2,3</dt>
            <dd>first three characters</dd>
            <dt>-1</dt>
            <dd>last character</dd>
          </dl>
        </>
      }
    >
      <RowButton icon={Ellipsis} name="Substring" title="Substring" isOn={substring !== ''} />
    </OrvPopper>
  );
};
