import { Alert, Code } from '@mantine/core';
import { useEffect, useState } from 'react';
import { request } from '../../messages/window/messages';

const ASK_MS = 5000;

/** Says why a printer is missing that is connected and switched on: on Linux not everybody may use it. */
export const UsbRefused = () => {
  const [isRefused, setRefused] = useState(false);
  useEffect(() => {
    const ask = () => request('usbRefused').then(setRefused, (error) => console.error('usbRefused:', error));
    void ask();
    // A printer that is plugged in later isn't listed, and so changes nothing else.
    const timer = setInterval(ask, ASK_MS);
    return () => clearInterval(timer);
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
