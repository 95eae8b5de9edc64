import type { CommandPayload } from '../command';
import type { Command } from './command';

/** Publishes what becomes of commands. */
export type SendMQTTStatus = (status: unknown, requestRef?: unknown) => void;

/** What every command goes through, wherever it comes from. */
export interface CommandRoad {
  /** Puts the file of the pinned design in place of its name, or fails. */
  resolveDesign(payload: CommandPayload): CommandPayload;
  /** Hands the command to its design's window; null for one that names none. */
  queuePayload(payload: CommandPayload, sender: Command['sender'], wants?: Command['wants']): Command | null;
  /** Tells the clients of the MQTT broker what becomes of a command. */
  readonly sendMQTTStatus: SendMQTTStatus;
}
