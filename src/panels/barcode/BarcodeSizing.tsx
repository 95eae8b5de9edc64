/*
 * Sets a barcode's scale and, where `config.allowVersion` is on, lets the user choose between
 * automatic growth and a fixed size from 1 to 40. The sliders write `scale` and `version` through
 * `change`, and the button in the popper writes `version` as 1 or -1. That one number decides
 * which help text, button label and slider the next render shows, so no further state is kept
 * here.
 */
import { Button, Stack } from '@mantine/core';
import { leadingNumber } from '../../lib/numbers';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Slider } from '../../widgets/Slider';
import type { SettingsProps } from '../objectPanel';
import styles from './barcode.module.css';

/**
 * Takes a number, a text or nothing: the value becomes text, its leading number is read and the
 * fraction is cut. NaN and 0 both fall to 1 through `||`, so a missing scale shows as 1 and '3.7'
 * as 3.
 */
const wholeNumber = (value: unknown): number => Math.trunc(leadingNumber(String(value ?? ''))) || 1;

/** How large a barcode is: by its modules, and for some kinds by a fixed number of them. */
export const BarcodeSizing = ({ config, change }: SettingsProps) => {
  // Only a number above zero counts as fixed. The -1 that the button writes means automatic, and
  // so do 0, a missing version and a version held as text.
  const isFixed = typeof config.version === 'number' && config.version > 0;
  return (
    <OrvPopper
      hoverable
      disabled={!config.allowVersion}
      content={
        <div className={styles.help}>
          <p>
            {isFixed
              ? `This barcode is fixed at a certain size (complexity of ${config.version}) and will generate an error if asked to encode too much data.`
              : 'This barcode will automatically increase in size (complexity) as more data is added.'}
          </p>
          <Button variant="light" fullWidth onClick={() => change('version', isFixed ? -1 : 1)}>
            {isFixed ? 'Default Sizing' : 'Advanced: Use Fixed Size'}
          </Button>
          <p>
            Note: Using a fixed size requires testing the longest possible data for compatibility. Use with
            care.
          </p>
        </div>
      }
    >
      <Stack gap={6}>
        <Slider
          description="Scale"
          value={wholeNumber(config.scale)}
          min={1}
          max={100}
          step={1}
          isFollowed
          formatDisplayValue={(value) => `${value}x`}
          onChange={(scale) => change('scale', scale)}
        />
        {config.allowVersion && isFixed && (
          <Slider
            description="Fixed Size"
            value={wholeNumber(config.version)}
            min={1}
            max={40}
            step={1}
            isFollowed
            onChange={(version) => change('version', version)}
          />
        )}
      </Stack>
    </OrvPopper>
  );
};
