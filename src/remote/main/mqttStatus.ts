import { StatusTopic } from '../mqttTopics';
import type { SendMQTTStatus } from './commandRoad';

/** Tells the clients of the broker what becomes of commands. */
export class StatusPublisher {
  private last = 0;

  constructor(
    private readonly publish: (topic: string, message: string) => void,
    /** Whether anybody can hear it: commands may hold photos. */
    private readonly isHeard: () => boolean,
  ) {}

  /** A text tells what went wrong with the command of that reference. */
  readonly sendMQTTStatus: SendMQTTStatus = (status, requestRef) => {
    if (!this.isHeard()) return;
    const ts = Date.now();
    const elapsed = ts - this.last;
    this.last = ts;
    const message = { ts, elapsed, requestRef, status };
    this.publish(StatusTopic, JSON.stringify(message));
  };
}
