/*
 * A button pictures the present origin and opens a popover with one button for each pair of a
 * vertical and a horizontal place. A choice leaves through `change` and comes back in `config`,
 * which is only read here; the sole state held is whether the popover is open. The grid's buttons
 * can also be drawn elsewhere without the popover, since the function that makes them is exported
 * and needs nothing from the dropdown.
 */
import { Button, Popover, UnstyledButton } from '@mantine/core';
import { type FocusEvent, useState } from 'react';
import type { Values } from '../lib/values';
import styles from './AnchorDropdown.module.css';
import { type Horizontal, horizontals, LT, resolveSvgForAxis, type Vertical, verticals } from './originIcons';

export const AnchorTitle = 'Anchor Point';
export const ArcTitle = 'Arc Position';

interface AnchorDropdownProps {
  readonly title: string;
  /** Holds `originX` and `originY`. */
  readonly config: Values;
  /**
   * Called twice for one choice, first with `originX`, then with `originY`.
   */
  readonly change: (key: string, value: unknown) => void;
  /**
   * The middle place keeps its cell in the grid and is disabled.
   */
  readonly hideMiddleButton?: boolean;
  /** A popup around it says what it does. */
  readonly isExplained?: boolean;
}

/** Chooses one of the nine places by which something is held. */
export const AnchorDropdown = ({
  title,
  config,
  change,
  hideMiddleButton = false,
  isExplained = false,
}: AnchorDropdownProps) => {
  const [isOpen, setOpen] = useState(false);
  const { originX, originY } = config;
  // React's blur events bubble, so the fieldset hears of focus leaving any control in it. Going
  // from the trigger to a grid button stays inside and keeps the popover open; this relies on
  // `withinPortal={false}`, which keeps the grid inside the fieldset. When nothing receives the
  // focus, `relatedTarget` is null, `contains` gives false and the popover closes.
  const close = ({ relatedTarget, currentTarget }: FocusEvent) => {
    if (!currentTarget.contains(relatedTarget)) setOpen(false);
  };
  return (
    <fieldset className={styles.item} aria-label={title} onBlur={close}>
      <Popover
        opened={isOpen}
        onChange={setOpen}
        position="left"
        withinPortal={false}
        floatingStrategy="fixed"
        transitionProps={{ duration: 120 }}
      >
        <Popover.Target>
          <UnstyledButton
            className={styles.trigger}
            title={isExplained ? undefined : title}
            aria-label={`${title}: ${originX} ${originY}`}
            onClick={() => setOpen(!isOpen)}
          >
            <OriginIcon horizontal={originX} vertical={originY} />
          </UnstyledButton>
        </Popover.Target>
        <Popover.Dropdown className={styles.card}>
          <div className={styles.title}>{title}</div>
          <div className={styles.grid}>
            {verticals.map((vertical) =>
              horizontals.map((horizontal) =>
                renderOriginButton(horizontal, vertical, config, change, hideMiddleButton),
              ),
            )}
          </div>
        </Popover.Dropdown>
      </Popover>
    </fieldset>
  );
};

/** One place of the grid. */
export const renderOriginButton = (
  horizontal: Horizontal,
  vertical: Vertical,
  config: Values,
  change: (key: string, value: unknown) => void,
  hideMiddle = false,
) => {
  // Both axes must match. An origin outside the grid leaves every button unpressed.
  const isActive = config.originX === horizontal && config.originY === vertical;
  return (
    <Button
      key={`${horizontal}-${vertical}`}
      variant={isActive ? 'filled' : 'default'}
      fullWidth
      px={0}
      aria-label={`${horizontal} ${vertical}`}
      aria-pressed={isActive}
      disabled={hideMiddle && horizontal === 'center' && vertical === 'center'}
      onClick={() => {
        // The second call follows before a new `config` is drawn, so the receiver must add it to
        // the first and not to an old copy.
        change('originX', horizontal);
        change('originY', vertical);
      }}
    >
      <OriginIcon horizontal={horizontal} vertical={vertical} />
    </Button>
  );
};

/**
 * Takes any strings, as `config` may hold a pair without a picture; `LT` stands in for it then.
 */
const OriginIcon = ({ horizontal, vertical }: { horizontal: string; vertical: string }) => (
  <span
    className={styles.icon}
    style={{ backgroundImage: `url("${resolveSvgForAxis(horizontal, vertical) ?? LT}")` }}
  />
);
