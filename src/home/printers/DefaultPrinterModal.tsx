/*
 * Frames the question about a new default printer in a modal titled with the printer's name. The
 * desk decides whether it is open, while the proposal passed in fills it, so the content can stay
 * in place once the desk has dropped its own proposal.
 */
import { Printer } from 'lucide-react';
import { LateModal } from '../../widgets/LateModal';
import { DefaultStar } from '../DefaultStar';
import styles from './DefaultPrinterModal.module.css';
import { ProposedPrinter } from './ProposedPrinter';
import { SuggestedPrinter } from './SuggestedPrinter';
import type { PrinterDesk, Proposal } from './usePrinterDesk';

interface DefaultPrinterModalProps {
  readonly desk: PrinterDesk;
  /** What is asked, or was until now. */
  readonly proposal: Proposal;
}

/** Offers a printer as the default. */
const DefaultPrinterModal = ({ desk, proposal }: DefaultPrinterModalProps) => {
  // "Show Defaults" sets suggest to false on the same proposal, which swaps the content here
  // without closing the modal.
  const Question = proposal.suggest ? SuggestedPrinter : ProposedPrinter;
  return (
    <LateModal
      opened={desk.proposal !== null}
      onClose={() => desk.setProposal(null)}
      size={540}
      closeButtonProps={{ 'aria-label': 'Close' }}
      title={
        <span className={styles.title}>
          <DefaultStar size={20} />
          <Printer size={20} />
          {proposal.proposedDefaultPrinter.name}
        </span>
      }
    >
      <Question desk={desk} proposal={proposal} />
    </LateModal>
  );
};

export default DefaultPrinterModal;
