import { Alert } from '@mantine/core';
import { useAppState } from '../widgets/appStore';

/** Says what a server for other programs waits for. */
export const ServerFault = ({ of: name }: { of: 'HTTP' | 'MQTT' }) => {
  const { httpError, mqttError } = useAppState(({ settings }) => settings);
  const fault = name === 'HTTP' ? httpError : mqttError;
  return (
    fault && (
      <Alert color="red" title={`${name} Error`}>
        {fault}
      </Alert>
    )
  );
};
