import { Button, Group } from '@mantine/core';
import { Star } from 'lucide-react';
import styles from './DefaultPrinterModal.module.css';
import type { PrinterDesk, Proposal } from './usePrinterDesk';

/** Comes first when the user only wanted to begin a design. */
export const SuggestedPrinter = ({ desk, proposal }: { desk: PrinterDesk; proposal: Proposal }) => (
  <div className={styles.question}>
    <h3>Set as Default Printer?</h3>
    <p>Tavrel works best when you set a default printer.</p>
    <Group gap={8} justify="flex-end" mt={8}>
      <Button
        data-autofocus
        color="amber"
        leftSection={<Star />}
        onClick={() => desk.setProposal({ ...proposal, suggest: false })}
      >
        Show Defaults
      </Button>
    </Group>
  </div>
);
