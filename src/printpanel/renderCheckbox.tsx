import { Checkbox } from '@mantine/core';
import type { CSSProperties, ReactNode } from 'react';
import type { Field } from '../widgets/form/FormScope';
import { OrvPopper } from '../widgets/OrvPopper';

interface CheckboxOptions {
  readonly label: ReactNode;
  /** Explains it when the pointer rests on it. */
  readonly popoverContent: ReactNode;
  readonly disabled?: boolean;
  readonly onPointerEnter?: () => void;
  readonly onPointerLeave?: () => void;
  readonly style?: CSSProperties;
}

/** A checkbox of the Print tab for a field of its form. */
export const renderCheckbox = (
  { value, change }: Field,
  { popoverContent, style, onPointerEnter, onPointerLeave, ...checkbox }: CheckboxOptions,
) => (
  <OrvPopper content={popoverContent}>
    <div
      style={{ width: 'fit-content', ...style }}
      onPointerEnter={onPointerEnter}
      onPointerLeave={onPointerLeave}
    >
      <Checkbox
        {...checkbox}
        checked={Boolean(value)}
        onChange={({ currentTarget }) => change(currentTarget.checked)}
      />
    </div>
  </OrvPopper>
);
