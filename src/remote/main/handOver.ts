import { SerialQueue } from '../../lib/serialQueue';
import type { CommandPayload } from '../command';
import { loggedCommand } from '../loggedCommand';
import { commandJournal } from './commandJournal';
import { requestCallbacks } from './requestCallbacks';

/** Opens the design's window, or takes the open one, and gives it the command; rejects when it can't be opened. */
export type RunCommand = (file: string, command: CommandPayload) => Promise<void>;

/** Publishes what becomes of commands. */
export type SendMQTTStatus = (status: unknown, requestRef?: unknown) => void;

/** Commands that no window has yet, by reference: photos in them needn't come back for the report. */
const handedOver = new Map<unknown, CommandPayload>();

/** The command of that reference, which its window has by now. */
export const receivedCommand = (requestRef: unknown): CommandPayload | undefined => {
  const command = handedOver.get(requestRef);
  handedOver.delete(requestRef);
  return command;
};

/** Gives commands to the windows of their designs; those of one design in the order in which they came. */
export const makeQueuePayload = (runCommand: RunCommand, sendMQTTStatus: SendMQTTStatus) => {
  const queues = new Map<string, SerialQueue>();
  return (payload: CommandPayload | null): boolean => {
    if (!payload) {
      console.error('queuePayload could not parse url');
      return false;
    }
    const { file, requestRef } = payload;
    if (typeof file !== 'string' || !file) {
      console.error('queuePayload empty file');
      return false;
    }
    console.info('queuePayload', loggedCommand(payload));
    sendMQTTStatus({ handlePayload: payload, requestRef });
    const queue = queues.get(file) ?? new SerialQueue();
    queues.set(file, queue);
    handedOver.set(requestRef, payload);
    if (typeof requestRef === 'string' && !payload.returnsLabels)
      commandJournal.begin({ requestRef, design: file, hasSender: payload.isForeign });
    queue
      .add(() => runCommand(file, payload))
      .catch((error: Error) => {
        console.error(`queuePayload ${file}: ${error.message}`);
        handedOver.delete(requestRef);
        commandJournal.tell(requestRef);
        requestCallbacks.get(requestRef)?.callback({ error });
        sendMQTTStatus(error.message, requestRef);
      });
    return true;
  };
};
