/*
 * Shows at most one hint about printing, picked by a chain of early returns: USB trouble first,
 * then no default printer, then a default printer that is not detected, and last two printer
 * sources that are both on. What the desk and the settings hold decides the branch; nothing is
 * kept here. The last three share one clickable line with a popup, and the popup about the two
 * sources changes settings itself, which feeds back into the choice.
 */
import { Button, Group, Text, UnstyledButton } from '@mantine/core';
import { ArrowDown, Star, TriangleAlert } from 'lucide-react';
import type { ReactElement, ReactNode } from 'react';
import { setSetting } from '../actions/window/settings';
import { PRINTER_SOURCES_HELP } from '../lib/links';
import { PRINTER_SOURCE_SHOW_HINTS, PRINTER_SOURCE_SYSTEM, PRINTER_SOURCE_USB } from '../model/constants';
import { useAppState, useAppStore } from '../widgets/appStore';
import { OrvPopper } from '../widgets/OrvPopper';
import { UsbError } from '../widgets/UsbError';
import styles from './DefaultPrinterStatus.module.css';
import type { PrinterDesk } from './printers/usePrinterDesk';
import { SettingsText } from './settings/SettingsText';
import { UsbUnavailable } from './UsbUnavailable';

/** Whether there is a printer to print on, or what is in the way. */
export const DefaultPrinterStatus = ({ desk }: { desk: PrinterDesk }): ReactElement | null => {
  const { settings, ui } = useAppState((state) => state);
  // USB trouble counts only while the USB source is switched on, and then it hides the other
  // hints, even when a system printer is detected.
  if (settings[PRINTER_SOURCE_USB] && (!ui.usbAvailable || ui.usbError))
    return (
      <>
        <UsbUnavailable />
        <UsbError />
      </>
    );
  if (!desk.defaultName)
    return (
      <Message state="choose" explanation="Tavrel works best when you choose a default printer.">
        Choose a Printer <ArrowDown />
      </Message>
    );
  // From here on a default printer has a name. While the search still runs nothing is shown, so a
  // printer that is merely not found yet is not reported as unavailable.
  if (!desk.detected)
    return desk.isSearching ? null : (
      <Message
        state="missing"
        explanation={
          <Text maw={320}>
            Make sure your printer <b>{desk.defaultName}</b> is plugged in and turned on. Choose a new Default
            Printer by clicking the star icon. <Star className={styles.star} />
          </Text>
        }
      >
        <TriangleAlert /> Default Printer Unavailable
      </Message>
    );
  // All three settings must be on. Each button in the popup switches one of them off, so any of
  // these answers ends the warning.
  const mayConflict =
    settings[PRINTER_SOURCE_USB] && settings[PRINTER_SOURCE_SYSTEM] && settings[PRINTER_SOURCE_SHOW_HINTS];
  return mayConflict ? (
    <Message state="conflict" explanation={<SourceChoice />}>
      <TriangleAlert /> Built-in USB and System Printer Drivers May Conflict
    </Message>
  ) : null;
};

interface MessageProps {
  /**
   * Picks the popup's behaviour as well as the look, which the stylesheet can select by
   * data-state.
   */
  readonly state: 'choose' | 'missing' | 'conflict';
  readonly explanation: ReactNode;
  readonly children: ReactNode;
}

/**
 * Only the conflict popup holds buttons, so it alone is hoverable: the pointer has to be able to
 * move into it. The other two explanations are there to be read.
 */
const Message = ({ state, explanation, children }: MessageProps) => (
  <OrvPopper
    on={['click', 'hover']}
    position={state === 'conflict' ? 'bottom right' : 'left center'}
    instantShow={state === 'conflict'}
    hoverable={state === 'conflict'}
    flowing={state === 'conflict'}
    content={explanation}
  >
    <UnstyledButton className={styles.message} data-state={state}>
      {children}
    </UnstyledButton>
  </OrvPopper>
);

/**
 * Each entry pairs the source to keep with the setting of the other one, which is switched off:
 * choosing USB Thermal Printers sets PRINTER_SOURCE_SYSTEM to false.
 */
const sources = [
  { text: 'USB Thermal Printers', unused: PRINTER_SOURCE_SYSTEM },
  { text: 'System Printer Drivers', unused: PRINTER_SOURCE_USB },
] as const;

/** The same printer may be reached in two ways, which get in each other's way. */
const SourceChoice = () => {
  const { dispatch } = useAppStore();
  // Taken apart by position, so the order of the entries in sources decides which button stands
  // before the "or".
  const [usb, system] = sources.map(({ text, unused }) => (
    <Button key={text} variant="light" h="auto" py={8} onClick={() => dispatch(setSetting(unused, false))}>
      <span>
        <small>Use only...</small>
        <br />
        {text}
      </span>
    </Button>
  ));
  return (
    <div className={styles.choice}>
      <span>
        By default, Tavrel lists all available printers. Once you have used a printer successfully, consider
        disabling the unused printer source.
      </span>
      <b>Choose a source:</b>
      <div className={styles.sources}>
        {usb} or {system}
      </div>
      <span>Printer sources can be enabled or disabled in {SettingsText}.</span>
      <Group gap={8}>
        <Button component="a" href={PRINTER_SOURCES_HELP} variant="default">
          Learn more about printer sources...
        </Button>
        <Button variant="default" onClick={() => dispatch(setSetting(PRINTER_SOURCE_SHOW_HINTS, false))}>
          Don't show hints
        </Button>
      </Group>
    </div>
  );
};
