import { ActionIcon, Loader, Text } from '@mantine/core';
import type { CSSProperties } from 'react';
import type { PrinterRecord } from '../../model/records';
import { OrvPopper } from '../../widgets/OrvPopper';
import { ResetCommunication } from './ResetCommunication';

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
        <ResetCommunication printerId={printer.id} />
      </>
    }
  />
);
