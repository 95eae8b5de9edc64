import { Menu, Textarea, UnstyledButton } from '@mantine/core';
import { Check, ChevronDown } from 'lucide-react';
import type { VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import { appendVariable } from './appendVariable';
import type { Field } from './form/FormScope';
import { OrvDropHeader } from './OrvDropHeader';
import { OrvPopper } from './OrvPopper';
import styles from './TextValueField.module.css';

interface TextValueFieldProps {
  readonly field: Field;
  readonly variables?: readonly VariableRecord[];
  readonly placeholder?: string;
  readonly onFocus?: () => void;
}

/** A text of several lines, into which the design's variables can be put. */
export const TextValueField = ({
  field: { value, change },
  variables = [],
  placeholder = 'Enter text',
  onFocus,
}: TextValueFieldProps) => (
  <div className={styles.field}>
    {variables.length > 0 && (
      <Menu position="bottom-start" width={240}>
        <OrvPopper
          trigger={
            <div className={styles.data}>
              <Menu.Target>
                <UnstyledButton className={styles.button}>
                  Data
                  <ChevronDown size={14} strokeWidth={1.75} />
                </UnstyledButton>
              </Menu.Target>
            </div>
          }
          on="hover"
          position="left center"
          content="Text objects may contain more than one variable."
        />
        <Menu.Dropdown className={styles.menu}>
          <OrvDropHeader>Append Variable</OrvDropHeader>
          {variables.map((variable) => {
            const name = variableRecordToCompoundName(variable);
            return (
              <Menu.Item
                key={name}
                rightSection={value === `{${name}}` && <Check size={16} strokeWidth={1.75} />}
                onClick={() => change(appendVariable(value, `{${name}}`))}
              >
                {name}
              </Menu.Item>
            );
          })}
        </Menu.Dropdown>
      </Menu>
    )}
    <Textarea
      variant="unstyled"
      classNames={{ input: styles.text }}
      aria-label="Text"
      autosize
      minRows={1}
      maxRows={6}
      placeholder={placeholder}
      value={value ?? ''}
      onFocus={onFocus}
      onChange={({ currentTarget }) => change(currentTarget.value)}
    />
  </div>
);
