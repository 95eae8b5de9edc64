import { StatusTopic } from '../addresses';
import type { SendMQTTStatus } from './commandRoad';

/** Tells the clients of the broker what becomes of commands. A text is what went wrong with the one of that reference. */
export const statusPublisher = (
  publish: (topic: string, message: string) => void,
  /** Whether anybody can hear it: commands may hold photos. */
  isHeard: () => boolean,
): SendMQTTStatus => {
  let last = 0;
  return (status, requestRef) => {
    if (!isHeard()) return;
    const ts = Date.now();
    const elapsed = ts - last;
    last = ts;
    publish(StatusTopic, JSON.stringify({ ts, elapsed, requestRef, status }));
  };
};
