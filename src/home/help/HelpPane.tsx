import { Button } from '@mantine/core';
import { Handshake, LifeBuoy, Mail } from 'lucide-react';
import { HELPCENTER_MAIN, NEW_SUPPORT_REQUEST } from '../../lib/links';
import styles from './links.module.css';
import { supportMail } from './supportMail';

/** Where help is found. */
export const HelpPane = () => (
  <div className={styles.links}>
    <Button
      component="a"
      href={HELPCENTER_MAIN}
      size="md"
      variant="default"
      leftSection={<LifeBuoy size={20} strokeWidth={1.75} />}
    >
      Online Help
    </Button>
    <Button
      component="a"
      href={supportMail()}
      size="md"
      variant="default"
      leftSection={<Mail size={20} strokeWidth={1.75} />}
    >
      E-mail
    </Button>
    <Button
      component="a"
      href={NEW_SUPPORT_REQUEST}
      size="md"
      variant="default"
      leftSection={<Handshake size={20} strokeWidth={1.75} />}
    >
      Submit Request
    </Button>
  </div>
);
