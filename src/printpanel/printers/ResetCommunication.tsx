import { Button, Text } from '@mantine/core';
import { request } from '../../messages/window/messages';

/** What the user can do about a USB printer that doesn't answer. */
export const ResetCommunication = ({ printerId }: { printerId: string }) => (
  <>
    <Text my="sm">
      Check printer for power and connection issues. If this printer is currently printing you may ignore this
      message.
    </Text>
    <Button color="red" fullWidth onClick={() => request('resetPrinter', printerId)}>
      Reset USB Communication
    </Button>
  </>
);
