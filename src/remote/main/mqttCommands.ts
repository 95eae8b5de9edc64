import { type CommandPayload, MOST_COMMAND_BYTES } from '../command';
import { readVariables } from '../givenVariables';
import { ParseURLToPayload, PrintURLPrefix } from '../printLink';
import { parseRelaxedJson } from '../relaxedJson';
import type { CommandRoad } from './remotePrinting';
import { checkRequestRef } from './requestRef';

/** The first level of the topics that this program knows. */
export const TopicRoot = '$TV';

/** Carries out what clients publish. They hear of its faults on the status topic. */
export const makeOnPublish =
  ({ resolveDesign, queuePayload, sendMQTTStatus }: CommandRoad) =>
  (topic: string, message: string): void => {
    const [root, command = ''] = topic.split('/');
    if (root !== TopicRoot || command === 'status') return;
    if (message.length > MOST_COMMAND_BYTES) {
      sendMQTTStatus('The message is too large');
      return;
    }
    console.info(`MQTTServer received topic: ${topic} message: ${message}`);
    const received = readCommand(command, message);
    if (!received) return;
    try {
      const payload = resolveDesign(received);
      const variables = readVariables(payload.variables) ?? undefined;
      const reference = checkRequestRef(payload.requestRef, 'request-mqtt');
      if (reference.ok)
        queuePayload({
          ...payload,
          variables,
          window: payload.window || 'none',
          requestRef: reference.requestRef,
          isForeign: true,
        });
      else sendMQTTStatus({ status: { code: reference.code, message: reference.message } });
    } catch (error) {
      sendMQTTStatus((error as Error).message);
    }
  };

const readCommand = (command: string, message: string): CommandPayload | null => {
  if (command === 'print') return parseRelaxedJson(message) as CommandPayload | null;
  if (command !== 'url') {
    console.warn(`MQTTServer unknown command ${TopicRoot}/${command}`);
    return null;
  }
  if (message.startsWith(PrintURLPrefix)) return ParseURLToPayload(message);
  console.warn(`MQTTServer URL must start with ${PrintURLPrefix}: ${message}`);
  return null;
};
