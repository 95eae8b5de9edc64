import type { CommandPayload } from '../command';
import type { SendMQTTStatus } from './handOver';

/** What every command goes through, wherever it comes from. */
export interface CommandRoad {
  /** Puts the file of the pinned design in place of its name, or fails. */
  resolveDesign(payload: CommandPayload): CommandPayload;
  /** Hands the command to its design's window; answers whether it names one. */
  queuePayload(payload: CommandPayload): boolean;
  /** Ends a command that somebody waits for. */
  stopCommand(requestRef: string): void;
  /** Tells the clients of the MQTT broker what becomes of a command. */
  readonly sendMQTTStatus: SendMQTTStatus;
}
