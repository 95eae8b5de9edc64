import { Text } from '@mantine/core';
import { groupOfKind } from '../../model/printerGroups';
import { CopyPrinterId } from './CopyPrinterId';
import styles from './PrinterInfo.module.css';
import type { PrinterChoice } from './printerChoices';

/** Explains one entry of the list of printers. */
export const PrinterChoiceHelp = ({ choice: { kind, id, printer } }: { choice: PrinterChoice }) => (
  <div className={styles.info}>
    {kind === 'preview' && (
      <>
        <Text>{groupOfKind(kind).about}</Text>
        <CopyPrinterId id="Preview" />
      </>
    )}
    {printer && (
      <>
        <Text fw={600}>{printer.name}</Text>
        <Text>
          {printer.dpi} DPI printer connected via USB. Tavrel communicates directly with this thermal printer
          without using a driver. Choosing this printer may increase print speed and quality.
        </Text>
        <CopyPrinterId id={printer.id} />
      </>
    )}
    {kind === 'system' && (
      <>
        <Text>This printer uses a system printer driver.</Text>
        <CopyPrinterId id={`System-${id}`} />
      </>
    )}
    {kind === 'network' && <Text>Network printer that was automatically discovered.</Text>}
  </div>
);
