import { SharedImportList } from '../datatable/shared/SharedImportList';
import { labelStart, pageStart } from './designStarts';
import type { PrinterDesk } from './printers/usePrinterDesk';
import { StartDescription } from './StartDescription';

/** The files that were shared by a link, each with the ways to a new design that uses it. */
export const SharedData = ({ desk }: { desk: PrinterDesk }) => (
  <SharedImportList
    newLabel={desk.newLabel}
    newLabelDescription={<StartDescription of={labelStart} withData />}
    newPage={(data) => desk.newPage(desk.activePrinter, data)}
    newPageDescription={<StartDescription of={pageStart} withData />}
  />
);
