/*
 * Shows a red button with a spinner whose popup offers to reset the USB communication of the given
 * printer.
 */
import { ActionIcon, Loader, Text } from '@mantine/core';
import type { ComponentProps } from 'react';
import type { PrinterRecord } from '../../model/records';
import { OrvPopper } from '../../widgets/OrvPopper';
import { ResetCommunication } from './ResetCommunication';

/**
 * Takes the properties of a button, so that a surrounding popper can attach its own to the icon.
 * The colour is left out because it is fixed here.
 */
interface PrinterNotRespondingProps extends Omit<ComponentProps<'button'>, 'color'> {
  readonly printer: PrinterRecord;
}

/** Marks a USB printer that doesn't answer, and offers to start its communication anew. */
export const PrinterNotResponding = ({ printer, ...button }: PrinterNotRespondingProps) => (
  <OrvPopper
    instantShow
    hoverable
    content={
      <>
        <Text fw={600}>Printer Not Responding</Text>
        <ResetCommunication printerId={printer.id} />
      </>
    }
  >
    <ActionIcon {...button} variant="filled" color="red" radius="xl" aria-label="Printer Not Responding">
      <Loader size={16} color="white" />
    </ActionIcon>
  </OrvPopper>
);
