import { lazy, Suspense, useState } from 'react';
import type { PrinterDesk } from './printers/usePrinterDesk';

// Home starts without them.
const DefaultPrinterModal = lazy(() => import('./printers/DefaultPrinterModal'));
const SheetModal = lazy(() => import('./templates/SheetModal'));

/** The questions that Home asks before it begins a design. */
export const HomeDialogs = ({ desk }: { desk: PrinterDesk }) => {
  // A dialog stays there once it was open, and gives the focus back.
  const [proposal, setProposal] = useState(desk.proposal);
  if (desk.proposal && desk.proposal !== proposal) setProposal(desk.proposal);
  const [hasSheets, setSheets] = useState(false);
  if (desk.sheetPrinter && !hasSheets) setSheets(true);
  return (
    <Suspense>
      {proposal && <DefaultPrinterModal desk={desk} proposal={proposal} />}
      {hasSheets && <SheetModal desk={desk} />}
    </Suspense>
  );
};
