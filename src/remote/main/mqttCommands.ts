import type { CommandPayload } from '../command';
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
    console.info(`MQTTServer received topic: ${topic} message: ${message}`);
    const received = readCommand(command, message);
    if (!received) return;
    let payload: CommandPayload;
    try {
      payload = resolveDesign(received);
    } catch (error) {
      sendMQTTStatus((error as Error).message);
      return;
    }
    const reference = checkRequestRef(payload.requestRef, 'request-mqtt');
    if (!reference.ok) {
      const { code, message: text } = reference;
      sendMQTTStatus({ status: { code, message: text } });
      return;
    }
    queuePayload({ ...payload, window: payload.window || 'none', requestRef: reference.requestRef });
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
