/*
 * Shows the checkboxes that apply to the current kind of barcode. A table pairs each setting with
 * a test on the config, and the component renders the rows that pass, in the order of the table.
 * Rows with help are wrapped in a popper that opens on hovering.
 */
import { Button, SimpleGrid } from '@mantine/core';
import { CircleHelp } from 'lucide-react';
import type { ReactNode } from 'react';
import { BARCODE_HELP } from '../../lib/links';
import type { Values } from '../../lib/values';
import { CheckboxField } from '../../widgets/CheckboxField';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './barcode.module.css';

/**
 * One element serves both rows that point to the help page.
 */
const learn = (
  <Button component="a" href={BARCODE_HELP} variant="light" leftSection={<CircleHelp />}>
    Learn to Customize
  </Button>
);

interface Check {
  /** The setting that is ticked. */
  readonly name: string;
  readonly label: string;
  /**
   * Decides from the whole config, since some kinds announce an option by an allow flag and others
   * by a key in opts.
   */
  readonly isOffered: (config: Values) => boolean;
  readonly help?: ReactNode;
}

const checks: readonly Check[] = [
  {
    name: 'includecheck',
    label: 'Check digit',
    isOffered: ({ allowIncludeCheck }) => allowIncludeCheck,
    help: learn,
  },
  {
    name: 'includetext',
    label: 'Show value',
    isOffered: ({ allowIncludeText }) => allowIncludeText,
    help: learn,
  },
  {
    name: 'guardwhitespace',
    label: 'Guard',
    isOffered: ({ allowGuardWhitespace }) => allowGuardWhitespace,
  },
  {
    name: 'parse',
    label: 'Encode ASCII',
    // The presence of the key counts, not its value: opts with parse set to false still offers the
    // checkbox. A config without opts offers none.
    isOffered: ({ opts }) => 'parse' in (opts ?? {}),
    help: (
      <div className={styles.help}>
        <div>
          Replace <code>^NNN</code> with ASCII
        </div>
        <div>
          e.g. <code>^033</code> becomes <code>!</code>
        </div>
      </div>
    ),
  },
  {
    name: 'parsefnc',
    label: 'Functions',
    // Tests for the key in the same way as the row above, so a kind may offer one of the two
    // without the other.
    isOffered: ({ opts }) => 'parsefnc' in (opts ?? {}),
    help: (
      <div className={styles.help}>
        <div>Allow non-data function values:</div>
        <div>
          <code>^FNC1</code> <code>^FNC2</code> <code>^FNC3</code>
        </div>
      </div>
    ),
  },
];

/** What a barcode of this kind can have or not. */
export const BarcodeChecks = ({ config }: { config: Values }) => (
  <SimpleGrid cols={2} spacing={6}>
    {checks
      .filter(({ isOffered }) => isOffered(config))
      .map(({ name, label, help }) => {
        // The key sits on this div for rows without help, where the div itself is the list item;
        // with help, the popper around it needs the key instead.
        const checkbox = (
          <div key={name}>
            <CheckboxField name={name} label={label} />
          </div>
        );
        if (!help) return checkbox;
        return (
          <OrvPopper key={name} hoverable content={help}>
            {checkbox}
          </OrvPopper>
        );
      })}
  </SimpleGrid>
);
