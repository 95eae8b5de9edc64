/*
 * Draws one printer of Home as a card that folds open to the ways of beginning a design on it. The
 * desk holds which printer is active and which is the default, and the card derives from them
 * whether it is open, its color and its markers. Clicks go back to the desk, which begins designs,
 * proposes defaults and toggles cards. Only USB printers carry a full record; commands, quick
 * printing, PDF drops and the network share depend on it.
 */
import { Button, Checkbox } from '@mantine/core';
import { ChevronDown, ChevronRight, Printer, Star, Usb, Wifi } from 'lucide-react';
import { request } from '../../messages/window/messages';
import { CMD_UPGRADE, PRINTER_SETTINGS_NETWORK_SHARE } from '../../model/constants';
import { PrinterNotResponding } from '../../printpanel/printers/PrinterNotResponding';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { DefaultStar } from '../DefaultStar';
import { labelStart, pageStart } from '../designStarts';
import { StartDescription } from '../StartDescription';
import type { HomePrinter } from './homePrinters';
import { PrinterCommandsButton } from './PrinterCommandsButton';
import styles from './Printers.module.css';
import { QuickPrint } from './QuickPrint';
import { usePdfDrop } from './usePdfDrop';
import type { PrinterDesk } from './usePrinterDesk';

interface PrinterCardProps {
  /**
   * Its printer field is missing for system and network printers, so each use of it below has to
   * allow for that.
   */
  readonly of: HomePrinter;
  readonly desk: PrinterDesk;
}

/**
 * Needs an entry for each kind of printer, since the card looks its icon up by kind.
 */
const icons = { preview: Printer, usb: Usb, system: Printer, network: Wifi };

/** A printer. PDF files that are dropped on the card of a label printer are printed on it. */
export const PrinterCard = ({ of, desk }: PrinterCardProps) => {
  const { kind, id, text, printer } = of;
  const { dispatch } = useAppStore();
  // Without a printer record the id is undefined and the hook ignores drags. isDropping is taken
  // out because the rest is spread on the list item as event handlers.
  const { isDropping, ...dropZone } = usePdfDrop(printer?.id, dispatch);
  // While no default is detected this compares undefined with the id, so no card is marked.
  const isDefault = desk.detected?.id === id;
  const isOpen = desk.activePrinter?.id === id;
  // Three things open a card: being active, being the default, and a list under CMD_UPGRADE in the
  // printer's config. A click on the name changes only the first, so a card held open by the
  // others stays open.
  const isShown = isOpen || isDefault || Array.isArray(printer?.defaultConfig[CMD_UPGRADE]);
  const Chevron = isShown ? ChevronDown : ChevronRight;
  const Icon = icons[kind];
  // Amber marks the default, but only for a printer with a record; a system printer that is the
  // default keeps blue buttons.
  const color = printer && isDefault ? 'amber' : 'blue';
  const toggle = () => desk.toggle(id);
  return (
    <li
      className={styles.card}
      data-open={isShown || undefined}
      data-default={isDefault || undefined}
      data-silent={printer?.notResponding || undefined}
      data-dropping={isDropping || undefined}
      {...dropZone}
    >
      <div className={styles.title}>
        {printer?.notResponding && <PrinterNotResponding printer={printer} className={styles.marker} />}
        {isDefault && (
          <OrvPopper position="top left" content="Default">
            <span role="img" className={styles.star} aria-label="Default">
              <DefaultStar />
            </span>
          </OrvPopper>
        )}
        {isOpen && !isDefault && (
          <OrvPopper position="top left" content="Use as Default">
            <button
              type="button"
              className={styles.star}
              aria-label={`Use ${text} as Default`}
              onClick={() => {
                // This star is drawn only on the active card that isn't the default, so the toggle
                // that follows acts on a card that is open.
                desk.propose(of);
                toggle();
              }}
            >
              <Star />
            </button>
          </OrvPopper>
        )}
        <OrvPopper
          position="bottom center"
          disabled={!printer}
          content={printer ? aboutPrinter(text, printer) : ''}
        >
          <button type="button" className={styles.name} aria-expanded={isShown} onClick={toggle}>
            {!isDefault && !isOpen && !printer?.notResponding && <Icon />}
            <span>{text}</span>
            <Chevron />
          </button>
        </OrvPopper>
      </div>
      {isShown && (
        <div className={styles.content}>
          {printer && <PrinterCommandsButton printer={printer} color={color} />}
          {[
            { start: labelStart, begin: desk.newLabelOn, variant: printer ? 'filled' : 'outline' },
            { start: pageStart, begin: desk.newPageOn, variant: 'outline' },
          ].map(({ start, begin, variant }) => (
            <OrvPopper key={start.name} position="bottom left" content={<StartDescription of={start} />}>
              <Button variant={variant} color={color} leftSection={<start.icon />} onClick={() => begin(of)}>
                {start.caption}
              </Button>
            </OrvPopper>
          ))}
          {printer && <QuickPrint printer={printer} color={color} />}
          {printer?.networkShare && (
            <OrvPopper
              position="top left"
              content="Share this USB printer to other Tavrel users on the same local network."
            >
              <div>
                <Checkbox
                  checked
                  label="Share on Network"
                  onChange={() =>
                    void request('printerSettingsSet', {
                      [id]: { [PRINTER_SETTINGS_NETWORK_SHARE]: false },
                    })
                  }
                />
              </div>
            </OrvPopper>
          )}
        </div>
      )}
    </li>
  );
};

/**
 * The model name is added only where it differs from the text shown: 'Bench' with the name 'Tovik'
 * and 203 DPI gives "Bench (Tovik) is a 203 DPI thermal printer connected via USB."
 */
const aboutPrinter = (text: string, { name, dpi }: { name: string; dpi: number }): string =>
  `${text}${text === name ? '' : ` (${name})`} is a ${dpi} DPI thermal printer connected via USB.`;
