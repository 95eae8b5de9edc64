import { Menu, UnstyledButton } from '@mantine/core';
import { Check, ChevronDown } from 'lucide-react';
import type { ComponentPropsWithRef } from 'react';
import { OrvDropHeader } from './OrvDropHeader';
import styles from './TextValueField.module.css';

export interface Insertion {
  readonly text: string;
  /** What goes into the field. */
  readonly value: string;
}

interface InsertMenuProps extends Omit<ComponentPropsWithRef<'div'>, 'onInsert'> {
  readonly title: string;
  readonly header: string;
  readonly options: readonly Insertion[];
  /** The field's text: an option that is all of it counts as chosen. */
  readonly present?: string;
  readonly onInsert: (value: string) => void;
}

/** Puts something into the text of the field below it. */
export const InsertMenu = ({ title, header, options, present, onInsert, ...item }: InsertMenuProps) => (
  <div {...item} className={styles.data}>
    <Menu position="bottom-start" width={240}>
      <Menu.Target>
        <UnstyledButton className={styles.button}>
          {title}
          <ChevronDown size={14} />
        </UnstyledButton>
      </Menu.Target>
      <Menu.Dropdown className={styles.menu}>
        <OrvDropHeader>{header}</OrvDropHeader>
        {options.map(({ text, value }) => (
          <Menu.Item
            key={value}
            rightSection={present === value && <Check />}
            onClick={() => onInsert(value)}
          >
            {text}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  </div>
);
