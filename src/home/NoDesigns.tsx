import { Button } from '@mantine/core';
import { designStarts } from './designStarts';
import styles from './NoDesigns.module.css';
import type { PrinterDesk } from './printers/usePrinterDesk';
import { StartDrawing } from './StartDrawing';

/** Stands in place of the lists while there are no designs: says what can be done. */
export const NoDesigns = ({ desk }: { desk: PrinterDesk }) => (
  <ul className={styles.starts}>
    {designStarts.map(({ name, caption, icon: Icon, variant, explanation, sentence, start }) => (
      <li key={name}>
        <StartDrawing of={name} />
        <Button
          size="md"
          justify="flex-start"
          variant={variant}
          leftSection={<Icon size={20} />}
          onClick={() => start(desk, desk.activePrinter)}
        >
          {caption}
        </Button>
        <p>{sentence ?? explanation}</p>
      </li>
    ))}
  </ul>
);
