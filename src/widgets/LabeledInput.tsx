import { TextInput, type TextInputProps } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { FieldRow, JoinedControls } from './FieldRow';
import { OrvPopper } from './OrvPopper';

export interface CaptionProps {
  readonly leftLabel?: string;
  readonly icon?: LucideIcon;
  /** Names the field where an icon is all of its caption. */
  readonly 'aria-label'?: string;
  /** Explains the field when the pointer rests on its caption. */
  readonly helpText?: ReactNode;
}

interface LabeledInputProps extends Omit<TextInputProps, keyof CaptionProps>, CaptionProps {
  /** Joined to the field's end. */
  readonly children?: ReactNode;
}

/** A text field with its caption at the left. */
export const LabeledInput = ({ leftLabel, icon: Icon, helpText, children, ...input }: LabeledInputProps) => {
  const id = useId();
  const caption = (
    <span>
      {Icon && <Icon aria-hidden />}
      {Icon && leftLabel && ' '}
      {leftLabel}
    </span>
  );
  return (
    <FieldRow
      htmlFor={id}
      caption={
        helpText ? (
          <OrvPopper hideOnScroll content={helpText}>
            {caption}
          </OrvPopper>
        ) : (
          caption
        )
      }
    >
      <JoinedControls>
        <TextInput id={id} {...input} />
        {children}
      </JoinedControls>
    </FieldRow>
  );
};
