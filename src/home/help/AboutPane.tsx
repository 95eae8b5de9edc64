/*
 * Shows the about text, two contact links, the licence agreement and, on demand, the third-party
 * licences. Whether those are shown is held by the parent, and the button only calls showLicenses.
 * The licences load as a separate chunk on their first rendering, and the Suspense without a
 * fallback leaves their place blank until then.
 */
import { Button, Divider, Group } from '@mantine/core';
import { lazy, Suspense } from 'react';
import { ORVANE_MAIN } from '../../lib/links';
import { aboutMarkdown } from './about';
import { eulaMarkdown } from './eula';
import { Prose } from './Prose';
import { supportMail } from './supportMail';

// Hundreds of entries that hardly anyone opens.
const Licenses = lazy(() => import('./Licenses'));

/**
 * There is no way back from here: once showsLicenses is true, the button gives way to the list.
 */
interface AboutPaneProps {
  readonly showsLicenses: boolean;
  readonly showLicenses: () => void;
}

/** Who makes the application, and on what terms it and its parts are used. */
export const AboutPane = ({ showsLicenses, showLicenses }: AboutPaneProps) => (
  <>
    <Prose html={aboutMarkdown} />
    <Group gap={8} my={16}>
      <Button component="a" href={ORVANE_MAIN || supportMail()} size="md" variant="default">
        Visit Orvane's Website
      </Button>
      <Button component="a" href={supportMail()} size="md" variant="default">
        E-mail
      </Button>
    </Group>
    <Prose html={eulaMarkdown} />
    {showsLicenses ? (
      <Suspense>
        <Divider my="lg" />
        <h2>3rd Party Licenses</h2>
        <Licenses />
      </Suspense>
    ) : (
      <Button onClick={showLicenses} variant="light">
        Show 3rd Party Licenses
      </Button>
    )}
  </>
);
