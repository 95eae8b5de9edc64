import { type CommandPayload, MOST_COMMAND_BYTES } from '../command';
import { readVariables } from '../givenVariables';
import { TopicRoot } from '../mqttTopics';
import { ParseURLToPayload, PrintURLPrefix } from '../printLink';
import { checkNesting, readText } from '../receivedText';
import { parseRelaxedJson } from '../relaxedJson';
import { commandJournal } from './commandJournal';
import type { CommandRoad } from './commandRoad';
import { requestCallbacks } from './requestCallbacks';
import { checkRequestRef } from './requestRef';

/** Carries out what clients publish. They hear of its faults on the status topic. */
export const makeOnPublish =
  ({ resolveDesign, queuePayload, sendMQTTStatus }: CommandRoad) =>
  (topic: string, message: Uint8Array): void => {
    const [root, command = ''] = topic.split('/');
    if (root !== TopicRoot || command === 'status') return;
    const read = readers.get(command);
    if (!read) {
      console.warn(`MQTTServer unknown command ${TopicRoot}/${command}`);
      return;
    }
    console.info(`MQTTServer received topic: ${topic} message: ${message.length} bytes`);
    let given: unknown;
    try {
      const received = readMessage(read, message);
      given = received.requestRef;
      const payload = resolveDesign(received);
      const variables = readVariables(payload.variables) ?? undefined;
      const reference = checkRequestRef(given, 'request-mqtt');
      if (reference.ok) {
        const { requestRef } = reference;
        if (commandJournal.printedEarlier(requestRef) || !requestCallbacks.take(requestRef)) {
          // Clients deliver a message again when its receipt was lost. That is no fault of the command.
          const text = 'This requestRef was used before: its labels print only once.';
          const outcome = commandJournal.toldAgain(requestRef);
          const message = outcome ? `${text} ${outcome}.` : text;
          sendMQTTStatus({ code: 'REQUEST_REF_USED', message }, requestRef);
          return;
        }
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

const readMessage = (read: Read, message: Uint8Array): CommandPayload => {
  if (message.length > MOST_COMMAND_BYTES) throw new Error('The message is too large');
  const command = checkNesting(read(readText(message, 'Send it as UTF-8.')));
  if (command === null) throw new Error('The command can not be read');
  return command as CommandPayload;
};
