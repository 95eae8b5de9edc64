/*
 * Puts a button beside the list of printers that opens a popup about the selected printer. The
 * selection is worked out from the selected printer and the design's settings, and it decides
 * which controls the popup has: driver settings for a printer behind the preview printer, nickname
 * and commands for a USB printer. The button itself changes too, into a warning when supplies are
 * low or into the mark of a printer that doesn't answer.
 */
import { ActionIcon, Button, Text } from '@mantine/core';
import { Info, TriangleAlert, X } from 'lucide-react';
import { setPrinterSetting } from '../../actions/printers/printerSetting';
import { clearSystemPrinterOptions, editSystemPrinterOptions } from '../../actions/printers/printers';
import { getPlatform } from '../../lib/identity';
import {
  MOCK_TARGET_PRINTER_SETTINGS,
  PRINT_SETTINGS_WIN,
  PRINTER_SETTINGS_NICKNAME,
} from '../../model/constants';
import { groupOfKind } from '../../model/printerGroups';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { PrinterCommands } from '../commands/PrinterCommands';
import { CopyPrinterId } from './CopyPrinterId';
import { choosePrinter } from './choosePrinter';
import { InkLevelsDisplay } from './InkLevelsDisplay';
import styles from './PrinterInfo.module.css';
import { PrinterNicknamePopup } from './PrinterNicknamePopup';
import { PrinterNotResponding } from './PrinterNotResponding';
import { commandNameOf, kindOfSelection, printerSelection, suppliesOf } from './printerChoices';
import { ResetCommunication } from './ResetCommunication';
import { hasLowInk } from './supplies';

/** The state of the selected printer, and what can be set for it. */
export const PrinterInfo = () => {
  const { dispatch } = useAppStore();
  const printers = useAppState((state) => state.printers);
  const selectedPrinter = useAppState((state) => state.selectedPrinter);
  const labelConfig = useAppState((state) => state.labelConfig);
  const selection = printerSelection({ selectedPrinter, labelConfig });
  const { isPreview, usbId, targetId } = selection;
  // No printer stands behind the preview printer, so there is nothing to set up or to switch away
  // from. Where this is false and isPreview is true, targetId can't be null, and the Page Setup
  // button relies on that.
  const isMakingFiles = isPreview && targetId === null;
  // With a USB printer targetId is null and matches no target, so levels are found only for
  // printers behind the preview printer.
  const supplies = suppliesOf(printers, selection);
  // Undefined with the preview printer, whose usbId is null, and also when the selected USB
  // printer is no longer in the list.
  const usbPrinter = printers.find(({ id }) => id === usbId);

  // Read from the list of printers, not from the selected printer's own record. It adds the reset
  // to the popup and replaces the button.
  const silent = usbPrinter?.notResponding ? usbPrinter : null;
  // Decides only whether "Use Defaults" is offered, since without stored settings there is nothing
  // to clear.
  const hasDriverSettings = labelConfig.printerConfig[MOCK_TARGET_PRINTER_SETTINGS]?.[PRINT_SETTINGS_WIN];
  // Handed on only when usbPrinter was found, which takes a usbId that isn't null. A null nickname
  // removes the stored one.
  const rename = (nickname: string | null) =>
    dispatch(setPrinterSetting(usbId!, PRINTER_SETTINGS_NICKNAME, nickname));

  return (
    <OrvPopper
      on="click"
      hoverable
      content={
        <div className={styles.info}>
          {silent && (
            <div>
              <Text fw={600}>Printer Not Responding</Text>
              <ResetCommunication printerId={silent.id} />
            </div>
          )}
          <Text>{groupOfKind(kindOfSelection(selection)).about}</Text>
          {isPreview && !isMakingFiles && canEditDriverSettings && (
            <Button.Group>
              <Button
                variant="default"
                fullWidth
                onClick={() => dispatch(editSystemPrinterOptions(targetId!))}
              >
                Page Setup
              </Button>
              {hasDriverSettings && (
                <Button
                  variant="default"
                  fullWidth
                  leftSection={<X />}
                  onClick={() => dispatch(clearSystemPrinterOptions())}
                >
                  Use Defaults
                </Button>
              )}
            </Button.Group>
          )}
          {usbPrinter && (
            <>
              <PrinterNicknamePopup nickname={usbPrinter.nickname ?? ''} onNicknameChange={rename} />
              <PrinterCommands printer={usbPrinter} />
            </>
          )}
          {!isMakingFiles && (
            <Button
              variant="default"
              fullWidth
              onClick={() => dispatch(choosePrinter({ kind: 'preview', id: null }))}
            >
              Switch to Print Preview
            </Button>
          )}
          <InkLevelsDisplay inkLevels={supplies} />
          <CopyPrinterId id={commandNameOf(selection)} />
        </div>
      }
    >
      {silent ? (
        <PrinterNotResponding printer={silent} />
      ) : (
        <ActionIcon variant="default" aria-label="About This Printer">
          {hasLowInk(supplies) ? (
            <TriangleAlert size={18} className={styles.warning} />
          ) : (
            <Info size={18} className={styles.icon} />
          )}
        </ActionIcon>
      )}
    </OrvPopper>
  );
};

/**
 * Development builds show the driver buttons on every platform. The constant may stand below the
 * component because it is read only when that renders.
 */
const canEditDriverSettings = getPlatform() === 'Win' || import.meta.env.DEV;
