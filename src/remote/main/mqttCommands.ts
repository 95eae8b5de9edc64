import { type CommandPayload, MOST_COMMAND_BYTES } from '../command';
import { readVariables } from '../givenVariables';
import { TopicRoot } from '../mqttTopics';
import { ParseURLToPayload, PrintURLPrefix } from '../printLink';
import { parseRelaxedJson } from '../relaxedJson';
import type { CommandRoad } from './commandRoad';
import { checkRequestRef } from './requestRef';

/** Carries out what clients publish. They hear of its faults on the status topic. */
export const makeOnPublish =
  ({ resolveDesign, queuePayload, sendMQTTStatus }: CommandRoad) =>
  (topic: string, message: string): void => {
    const [root, command = ''] = topic.split('/');
    if (root !== TopicRoot || command === 'status') return;
    const read = readers.get(command);
    if (!read) {
      console.warn(`MQTTServer unknown command ${TopicRoot}/${command}`);
      return;
    }
    console.info(`MQTTServer received topic: ${topic} message: ${message.length} characters`);
    let given: unknown;
    try {
      const received = readMessage(read, message);
      given = received.requestRef;
      const payload = resolveDesign(received);
      const variables = readVariables(payload.variables) ?? undefined;
      const reference = checkRequestRef(given, 'request-mqtt');
      if (reference.ok) {
        const { requestRef } = reference;
        queuePayload({
          ...payload,
          variables,
          requestRef,
          isForeign: true,
        });
      } else sendMQTTStatus({ status: { code: reference.code, message: reference.message } });
    } catch (error) {
      sendMQTTStatus((error as Error).message, typeof given === 'string' ? given : undefined);
    }
  };

type Read = (message: string) => unknown;

const readers = new Map<string, Read>([
  ['print', parseRelaxedJson],
  [
    'url',
    (link) => {
      if (!link.startsWith(PrintURLPrefix)) throw new Error(`The link must start with ${PrintURLPrefix}`);
      return ParseURLToPayload(link);
    },
  ],
]);

const readMessage = (read: Read, message: string): CommandPayload => {
  if (message.length > MOST_COMMAND_BYTES) throw new Error('The message is too large');
  const command = read(message);
  if (command === null) throw new Error('The command can not be read');
  return command as CommandPayload;
};
