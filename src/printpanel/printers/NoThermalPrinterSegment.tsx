import { Button, Text } from '@mantine/core';
import { SUPPORTED_PRINTERS } from '../../lib/links';
import { request } from '../../messages/window/messages';
import { UsbRefused } from './UsbRefused';

/** Tells that no label printer was found, and what can be done about it. */
export const NoThermalPrinterSegment = () => (
  <>
    <UsbRefused />
    <Text>
      This app can connect to USB thermal printers and none were detected. If you are trying to use a thermal
      printer ensure it is turned on and connected to USB.
    </Text>
    <Button variant="light" fullWidth my="md" onClick={() => request('openLink', SUPPORTED_PRINTERS)}>
      Supported Thermal Printers
    </Button>
    <Text>You can still generate labels and sheets for system printers installed via drivers. 🏷💯</Text>
  </>
);
