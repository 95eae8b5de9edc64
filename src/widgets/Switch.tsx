import { UnstyledButton } from '@mantine/core';
import type { KeyboardEvent, ReactNode } from 'react';
import { OrvPopper } from './OrvPopper';
import styles from './Switch.module.css';

export interface SwitchOption<Value> {
  readonly value: Value;
  readonly face: ReactNode;
  /** Explains it when the pointer rests on it; may hold buttons. */
  readonly help?: ReactNode;
  /** What else can be set while it is chosen, such as a menu; it stands behind the face. */
  readonly more?: ReactNode;
  /** Tells that it is chosen in a special way, which the help explains. */
  readonly isSpecial?: boolean;
}

interface SwitchProps<Value> {
  /** What is chosen here. */
  readonly name: string;
  readonly options: readonly SwitchOption<Value>[];
  readonly current: Value;
  /** Not told when the current option is chosen again. */
  readonly onChoose: (value: Value) => void;
}

/** One of two or three, side by side. The arrow keys change it. */
export const Switch = <Value extends string>({ name, options, current, onChoose }: SwitchProps<Value>) => {
  const choose = (value: Value) => {
    if (value !== current) onChoose(value);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const step = steps[event.key];
    if (!step || (event.target as Element).role !== 'radio') return;
    event.preventDefault();
    const at = options.findIndex(({ value }) => value === current);
    const next = (at + step + options.length) % options.length;
    event.currentTarget.querySelectorAll<HTMLElement>('[role=radio]')[next]!.focus();
    choose(options[next]!.value);
  };
  return (
    <div role="radiogroup" aria-label={name} className={styles.switch} onKeyDown={onKeyDown}>
      {options.map(({ value, face, help, more, isSpecial }) => {
        const isChosen = value === current;
        return (
          <OrvPopper key={value} hoverable disabled={!help} content={help}>
            <div
              className={styles.option}
              data-chosen={isChosen || undefined}
              data-special={(isChosen && isSpecial) || undefined}
            >
              <UnstyledButton
                role="radio"
                aria-checked={isChosen}
                tabIndex={isChosen ? 0 : -1}
                className={styles.face}
                onClick={() => choose(value)}
              >
                {face}
              </UnstyledButton>
              {isChosen && more}
            </div>
          </OrvPopper>
        );
      })}
    </div>
  );
};

const steps: Readonly<Record<string, number>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };
