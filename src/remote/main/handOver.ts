import { SerialQueue } from '../../lib/serialQueue';
import { valueHash } from '../../lib/valueHash';
import { CommandWarning } from '../command';
import { loggedCommand } from '../loggedCommand';
import type { Command } from './command';
import type { CommandRoad, SendMQTTStatus } from './commandRoad';
import { requestCallbacks } from './requestCallbacks';

/** Opens the design's window, or takes the open one, and gives it the command; rejects when it can't be opened. */
export type RunCommand = (file: string, command: Command) => Promise<void>;

/** Gives commands to the windows of their designs; those of one design in the order in which they came. */
export const makeQueuePayload = (
  runCommand: RunCommand,
  sendMQTTStatus: SendMQTTStatus,
): CommandRoad['queuePayload'] => {
  const queues = new Map<string, SerialQueue>();
  return (payload, sender, wants) => {
    const { file } = payload;
    if (typeof file !== 'string' || !file) {
      console.error('queuePayload empty file');
      return null;
    }
    console.info('queuePayload', loggedCommand(payload));
    const requestRef = payload.requestRef as string;
    const content = valueHash(payload);
    const about = { requestRef, content, design: file, window: file };
    const command = requestCallbacks.begin({ ...about, sender, wants });
    sendMQTTStatus({ handlePayload: payload }, requestRef);
    command.payload = payload;
    void command.ended.then((answer) => {
      if (!('error' in answer)) return;
      const { message } = answer.error;
      sendMQTTStatus(answer.error instanceof CommandWarning ? `warning: ${message}` : message, requestRef);
    });
    const queue = queues.get(file) ?? new SerialQueue();
    queues.set(file, queue);
    queue
      .add(() => runCommand(file, command))
      .catch((error: Error) => {
        console.error(`queuePayload ${file}: ${error.message}`);
        command.callback({ error });
      });
    return command;
  };
};
