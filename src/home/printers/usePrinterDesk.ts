import { useEffect, useState } from 'react';
import type { NewWindowOptions } from '../../messages/toMain';
import { request } from '../../messages/window/messages';
import {
  COLOR_MODE,
  COLOR_MODE_1C,
  COLOR_MODE_FULL,
  DPI_300,
  DPI_MODE,
  MOCK_MODE,
  MOCK_MODE_PRINT,
  MOCK_MODE_SHEET,
  MockPrinterId,
} from '../../model/constants';
import { storedDefaultPrinter } from '../../model/defaultPrinter';
import type { SheetTemplate } from '../../model/sheets';
import { useAppState } from '../../widgets/appStore';
import { detectedDefault, type HomePrinter, homePrinters } from './homePrinters';

/** A printer that the user may make the default, with what new designs will take over. */
export interface Proposal {
  readonly proposedDefaultPrinter: HomePrinter;
  readonly [COLOR_MODE]?: string;
  readonly [DPI_MODE]?: number;
  /** The user wanted something else: first ask whether this is the moment. */
  readonly suggest?: boolean;
  /** What the user wanted. */
  readonly nextStep?: () => void;
}

/** The shared file whose rows a new design takes. */
type SharedDataOf = Pick<NewWindowOptions, 'sharedImportId'>;

/** By then the first search for printers has found those that are there. */
const SEARCH_MS = 1500;

const beginDesign = (options: NewWindowOptions) => void request('newWindow', options);

/** Home's printers: which there are, which is open, and what is begun on them. */
export const usePrinterDesk = () => {
  const printers = homePrinters(useAppState((state) => state.printers));
  const { defaultPrinter, defaultDPI, fullColor } = useAppState(({ settings }) => settings);
  const [activePrinter, setActivePrinter] = useState<string | null>(null);
  const [proposal, setProposal] = useState<Proposal | null>(null);
  const [sheetPrinter, setSheetPrinter] = useState<string | null>(null);
  const [sheetData, setSheetData] = useState<SharedDataOf>();

  const [isSearching, setSearching] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setSearching(false), SEARCH_MS);
    return () => clearTimeout(timer);
  }, []);

  const stored = storedDefaultPrinter(defaultPrinter);
  const detected = detectedDefault(printers, stored);
  const fallbackPrinter = detected?.id ?? MockPrinterId;

  const propose = (printer: HomePrinter, more: Partial<Proposal> = {}) =>
    setProposal({
      proposedDefaultPrinter: printer,
      // A label printer tells these itself.
      ...(printer.kind !== 'usb' && {
        [COLOR_MODE]: fullColor ? COLOR_MODE_FULL : COLOR_MODE_1C,
        [DPI_MODE]: defaultDPI || DPI_300,
      }),
      ...more,
    });

  /** Whoever has no default printer yet is asked first. */
  const beginOn = (printer: HomePrinter, nextStep: () => void) =>
    stored?.name ? nextStep() : propose(printer, { suggest: true, nextStep });

  return {
    printers,
    /** What is missing may still be found. */
    isSearching,
    /** Name of the default printer; empty without one. */
    defaultName: stored?.name ?? '',
    /** The default printer, if it is there. */
    detected,
    activePrinter: printers.find(({ id }) => id === activePrinter),
    toggle: (id: string) => setActivePrinter(activePrinter === id ? null : id),

    proposal,
    propose,
    setProposal,

    newLabel: (data?: SharedDataOf) =>
      beginDesign({ printer: fallbackPrinter, printerConfig: { [MOCK_MODE]: MOCK_MODE_PRINT }, ...data }),
    newLabelOn: (printer: HomePrinter) =>
      beginOn(printer, () =>
        beginDesign({
          printer: printer.id,
          ...(printer.kind !== 'usb' && { printerConfig: { [MOCK_MODE]: MOCK_MODE_PRINT } }),
        }),
      ),

    /** Printer of the page design whose template is being chosen. */
    sheetPrinter,
    newPage: (printer?: HomePrinter, data?: SharedDataOf) => {
      if (!printer) setActivePrinter(null);
      setSheetData(data);
      setSheetPrinter(printer?.id ?? fallbackPrinter);
    },
    newPageOn: (printer: HomePrinter) => {
      setActivePrinter(printer.id);
      setSheetData(undefined);
      beginOn(printer, () => setSheetPrinter(printer.id));
    },
    chooseSheet: (template: SheetTemplate | null) => {
      if (template && sheetPrinter)
        beginDesign({
          printer: sheetPrinter,
          printerConfig: { [MOCK_MODE]: MOCK_MODE_SHEET },
          sheetPayload: template,
          ...sheetData,
        });
      setSheetPrinter(null);
    },
  };
};

export type PrinterDesk = ReturnType<typeof usePrinterDesk>;
