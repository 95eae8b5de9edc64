/*
 * Renders a row of link buttons from a fixed table of ways to get help.
 */
import { Button, Group } from '@mantine/core';
import { Handshake, LifeBuoy, Mail } from 'lucide-react';
import { HELPCENTER_MAIN, NEW_SUPPORT_REQUEST } from '../../lib/links';
import { supportMail } from './supportMail';

/**
 * Built once when the module loads, so supportMail() runs then and not at each click. Each text
 * doubles as the React key and must stay unique.
 */
const ways = [
  { text: 'Online Help', icon: LifeBuoy, href: HELPCENTER_MAIN },
  { text: 'E-mail', icon: Mail, href: supportMail() },
  { text: 'Submit Request', icon: Handshake, href: NEW_SUPPORT_REQUEST || supportMail() },
];

/** Where help is found. */
export const HelpPane = () => (
  <Group gap={8} my={16}>
    {ways.map(({ text, icon: Icon, href }) => (
      <Button
        key={text}
        component="a"
        href={href}
        size="md"
        variant="default"
        leftSection={<Icon size={20} />}
      >
        {text}
      </Button>
    ))}
  </Group>
);
