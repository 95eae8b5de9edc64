import { Alert, Code } from '@mantine/core';
import { useEffect, useState } from 'react';
import { request } from '../../messages/window/messages';

/** Says why a printer is missing that is connected and switched on: on Linux not everybody may use it. */
export const UsbRefused = () => {
  const [isRefused, setRefused] = useState(false);
  useEffect(() => {
    request('usbRefused').then(setRefused, (error) => console.error('usbRefused:', error));
  }, []);
  if (!isRefused) return null;
  return (
    <Alert color="amber" role="status" mb="sm">
      A printer is connected by USB, but your user may not use it. Add the user to the group “lp” with this
      command, then log in again:
      <Code block mt={4} p={4}>
        sudo usermod -aG lp $USER
      </Code>
    </Alert>
  );
};
