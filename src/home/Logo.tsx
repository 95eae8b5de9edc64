import { Button, Group, UnstyledButton } from '@mantine/core';
import { getBuildNumber } from '../lib/identity';
import { WEBSITE_MAIN } from '../lib/links';
import { OrvPopper } from '../widgets/OrvPopper';
import { supportMail } from './help/supportMail';
import styles from './Logo.module.css';

/** The application's name; a click leads back to the top. */
export const Logo = ({ onClick }: { onClick: () => void }) => (
  <OrvPopper
    hoverable
    position="bottom center"
    content={
      <Group gap={8}>
        <Button component="a" href={WEBSITE_MAIN} variant="light">
          Open Website
        </Button>
        <Button component="a" href={supportMail(getBuildNumber())} variant="light">
          Send E-mail
        </Button>
      </Group>
    }
  >
    <UnstyledButton className={styles.logo} onClick={onClick}>
      <svg viewBox="0 0 20 20" aria-hidden="true">
        <path d="M3 1h14a2 2 0 0 1 2 2v9.5L12.5 19H3a2 2 0 0 1-2-2V3a2 2 0 0 1 2-2z" />
        <path className={styles.letter} d="M5.5 6.5h9M10 6.5V14" />
        <path className={styles.corner} d="M19 12.5h-4.5a2 2 0 0 0-2 2V19z" />
      </svg>
      Tavrel
    </UnstyledButton>
  </OrvPopper>
);
