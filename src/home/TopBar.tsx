import { Button } from '@mantine/core';
import { OrvPopper } from '../widgets/OrvPopper';
import { UsbError } from '../widgets/UsbError';
import { type DesignStart, designStarts } from './designStarts';
import { Logo } from './Logo';
import styles from './TopBar.module.css';
import { UsbUnavailable } from './UsbUnavailable';

interface TopBarProps {
  readonly showsStarts: boolean;
  /** Lists have moved under the bar. */
  readonly hasShadow: boolean;
  readonly onLogoClick: () => void;
}

export const TopBar = ({ showsStarts, hasShadow, onLogoClick }: TopBarProps) => (
  <header className={styles.bar} data-shadow={hasShadow || undefined}>
    <div className={styles.starts}>
      {showsStarts &&
        designStarts.map((start) => (
          <OrvPopper
            key={start.name}
            on="hover"
            position="bottom left"
            trigger={
              <Button
                size="md"
                variant={start.variant}
                className={styles.start}
                aria-label={start.name}
                onClick={start.start}
              >
                <start.icon size={20} strokeWidth={1.75} />
              </Button>
            }
            content={start.title ? <StartDescription {...start} /> : start.explanation}
          />
        ))}
    </div>
    <Logo onClick={onLogoClick} />
    <div className={styles.status}>
      <UsbUnavailable />
      <UsbError />
    </div>
  </header>
);

const StartDescription = ({ icon: Icon, title, explanation }: DesignStart) => (
  <div className={styles.description}>
    <Icon size={20} strokeWidth={1.75} />
    <strong>{title}</strong>
    <p>{explanation}</p>
  </div>
);
