/*
 * Shows a button when one source of printers is on and the other is off, and switches to the other
 * on a click. Hovering explains it and offers to turn such hints off for good through a setting.
 */
import { Button } from '@mantine/core';
import { setSetting } from '../../actions/window/settings';
import { PRINTER_SOURCE_SHOW_HINTS, PRINTER_SOURCE_SYSTEM, PRINTER_SOURCE_USB } from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './Printers.module.css';

/**
 * The two entries mirror each other. The literal types kept by "as const" let their keys index the
 * settings.
 */
const hints = [
  {
    used: PRINTER_SOURCE_SYSTEM,
    wanted: PRINTER_SOURCE_USB,
    question: 'Looking for a USB Thermal Printer?',
    answer:
      'USB Thermal Printers are currently disabled. Click to enable built-in USB Thermal Printer support.',
  },
  {
    used: PRINTER_SOURCE_USB,
    wanted: PRINTER_SOURCE_SYSTEM,
    question: 'Looking for a System Printer?',
    answer: 'System Printers (drivers) are currently disabled. Click to enable System Printers.',
  },
] as const;

/** Leads to the printers of the source that is off. */
export const SourceHint = () => {
  const settings = useAppState((state) => state.settings);
  const { dispatch } = useAppStore();
  // With both sources on, or both off, no entry matches and nothing is shown.
  const hint = hints.find(({ used, wanted }) => settings[used] && !settings[wanted]);
  if (!hint || !settings[PRINTER_SOURCE_SHOW_HINTS]) return null;
  const { used, wanted, question, answer } = hint;
  return (
    <OrvPopper
      hoverable
      position="top center"
      content={
        <div className={styles.help}>
          {answer}
          <Button variant="light" onClick={() => dispatch(setSetting(PRINTER_SOURCE_SHOW_HINTS, false))}>
            Don't show hints
          </Button>
        </div>
      }
    >
      <Button
        variant="default"
        style={{ justifySelf: 'start' }}
        onClick={() => {
          // The sources trade places, so the opposite hint matches afterwards and leads back the
          // same way.
          dispatch(setSetting(used, false));
          dispatch(setSetting(wanted, true));
        }}
      >
        {question}
      </Button>
    </OrvPopper>
  );
};
