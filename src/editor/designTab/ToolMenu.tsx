/*
 * Renders a tool button that opens a menu of choices, and dispatches the thunk of the one taken.
 * The menu notes whether the choice came from a pointer or the keyboard, and gives the focus back
 * to the button only for the keyboard. Choices with help get a popper around their item.
 */
import { Menu } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import { type MouseEvent, useState } from 'react';
import type { AppThunk } from '../../model/store';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './DesignTab.module.css';
import { ToolButton } from './ToolButton';

export interface ToolChoice {
  readonly title: string;
  /**
   * Dispatched as it is each time the item is clicked, so one thunk must serve repeated use.
   */
  readonly choose: AppThunk<unknown>;
  /** Says when to take it: a heading and sentences. */
  readonly help?: readonly string[];
}

interface ToolMenuProps {
  readonly icon: LucideIcon;
  readonly title: string;
  readonly disabled: boolean;
  readonly choices: readonly ToolChoice[];
}

/** A tool that asks which one is meant. */
export const ToolMenu = ({ icon, title, disabled, choices }: ToolMenuProps) => {
  // The next keys are meant for the label, unless the keyboard has chosen.
  const [isByPointer, setByPointer] = useState(false);
  // A click made by keyboard has a detail of 0, one by pointer at least 1. The capture phase notes
  // this before the item's own click handler runs. Opening resets it, so leaving the menu without
  // a choice returns the focus.
  return (
    <Menu position="bottom" width="max-content" returnFocus={!isByPointer} onOpen={() => setByPointer(false)}>
      <Menu.Target>
        <ToolButton icon={icon} title={title} disabled={disabled} />
      </Menu.Target>
      <Menu.Dropdown
        className={styles.menu}
        aria-label={title}
        onClickCapture={({ detail }: MouseEvent) => setByPointer(detail > 0)}
      >
        {choices.map((choice) => (
          <MenuChoice key={choice.title} {...choice} />
        ))}
      </Menu.Dropdown>
    </Menu>
  );
};

const MenuChoice = ({ title, choose, help }: ToolChoice) => {
  const { dispatch } = useAppStore();
  const item = <Menu.Item onClick={() => dispatch(choose)}>{title}</Menu.Item>;
  if (!help) return item;
  // The first string becomes the heading and each later one a paragraph: three strings give a
  // heading and two paragraphs. The sentences are keys, too, so they must differ within one
  // choice.
  const [heading, ...sentences] = help;
  return (
    <OrvPopper
      instantShow
      content={
        <div className={styles.help}>
          <strong>{heading}</strong>
          {sentences.map((sentence) => (
            <p key={sentence}>{sentence}</p>
          ))}
        </div>
      }
    >
      {item}
    </OrvPopper>
  );
};
