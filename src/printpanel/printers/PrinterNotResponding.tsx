import { ActionIcon, Button, Loader, Text } from '@mantine/core';
import type { CSSProperties } from 'react';
import type { PrinterRecord } from '../../model/records';
import { request } from '../../shell/messages/window/messages';
import { OrvPopper } from '../../widgets/OrvPopper';

/** Marks a USB printer that doesn't answer, and offers to start its communication anew. */
export const PrinterNotResponding = ({
  printer,
  style,
}: {
  printer: PrinterRecord;
  style?: CSSProperties;
}) => (
  <OrvPopper
    trigger={
      <ActionIcon variant="filled" color="red" radius="xl" aria-label="Printer Not Responding" style={style}>
        <Loader size={16} color="white" />
      </ActionIcon>
    }
    on={['hover', 'click']}
    instantShow
    hoverable
    position="left center"
    content={
      <>
        <Text fw={600}>Printer Not Responding</Text>
        <Text my="sm">
          Check printer for power and connection issues. If this printer is currently printing you may ignore
          this message.
        </Text>
        <Button color="red" fullWidth onClick={() => request('resetPrinter', printer.id)}>
          Reset USB Communication
        </Button>
      </>
    }
  />
);
