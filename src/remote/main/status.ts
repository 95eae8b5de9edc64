import { TopicRoot } from './mqttCommands';

/** Tells the clients of the broker what becomes of commands. */
export class StatusPublisher {
  private last = 0;

  constructor(private readonly publish: (topic: string, message: string) => void) {}

  readonly sendMQTTStatus = (status: unknown): void => {
    const ts = Date.now();
    const elapsed = ts - this.last;
    this.last = ts;
    this.publish(`${TopicRoot}/status`, JSON.stringify({ ts, elapsed, ...withoutReference(status) }));
  };
}

/** The reference has a place of its own beside the status. */
const withoutReference = (value: unknown): { requestRef?: unknown; status: unknown } => {
  if (typeof value !== 'object' || value === null || !('requestRef' in value)) return { status: value };
  const { requestRef, ...status } = value;
  return { requestRef, status };
};
