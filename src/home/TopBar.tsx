/*
 * Draws the bar above Home: buttons that begin a design, the logo, and the printer status. The
 * buttons come from the same designStarts list as those of NoDesigns, and the desk is what they
 * act on when clicked.
 */
import { Button, Group } from '@mantine/core';
import { OrvPopper } from '../widgets/OrvPopper';
import { DefaultPrinterStatus } from './DefaultPrinterStatus';
import { designStarts } from './designStarts';
import { Logo } from './Logo';
import type { PrinterDesk } from './printers/usePrinterDesk';
import { StartDescription } from './StartDescription';
import styles from './TopBar.module.css';

interface TopBarProps {
  readonly desk: PrinterDesk;
  /**
   * False must become undefined for the attribute: React would write data-shadow="false", which a
   * selector for the bare attribute still matches.
   */
  readonly showsStarts: boolean;
  /** Lists have moved under the bar. */
  readonly hasShadow: boolean;
  readonly onLogoClick: () => void;
}

/**
 * A start with a title gets the full description, the others just their explanation. The printer
 * is named only for starts that use the default one, and only while it is detected.
 */
export const TopBar = ({ desk, showsStarts, hasShadow, onLogoClick }: TopBarProps) => (
  <header className={styles.bar} data-shadow={hasShadow || undefined}>
    <Group gap={8}>
      {showsStarts &&
        designStarts.map((start) => (
          <OrvPopper
            key={start.name}
            position="bottom left"
            content={
              start.title ? (
                <StartDescription of={start} printer={start.usesDefault ? desk.detected?.name : undefined} />
              ) : (
                start.explanation
              )
            }
          >
            <Button
              size="md"
              variant={start.variant}
              className={styles.start}
              aria-label={start.name}
              onClick={() => start.start(desk)}
            >
              <start.icon size={20} />
            </Button>
          </OrvPopper>
        ))}
    </Group>
    <Logo onClick={onLogoClick} />
    <div className={styles.status}>
      <DefaultPrinterStatus desk={desk} />
    </div>
  </header>
);
