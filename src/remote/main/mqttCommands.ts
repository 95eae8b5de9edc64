/*
 * Turns a published message into a queued print command. The topic chooses a reader, the reader
 * makes a command of the bytes, and then the design, the variables and the reference are checked
 * in turn before the command is queued. Whatever throws on this way ends as one status message, so
 * a bad message never throws into the broker.
 */
import { createHash } from 'node:crypto';
import JSON5 from 'json5';
import { forgetOldest } from '../../lib/forgetOldest';
import { TopicRoot } from '../addresses';
import { type CommandPayload, MOST_COMMAND_BYTES } from '../command';
import { readVariables } from '../givenVariables';
import { ParseURLToPayload, PrintURLPrefix } from '../printLink';
import { checkNesting, readText } from '../receivedText';
import { parseRelaxedJson } from '../relaxedJson';
import type { CommandRoad } from './commandRoad';
import type { OnPublish } from './mqttServer';
import { checkRequestRef, ReferenceUsed } from './requestRef';

/** Carries out what clients publish. They hear of its faults on the status topic. */
export const makeOnPublish = ({ resolveDesign, queuePayload, sendMQTTStatus }: CommandRoad): OnPublish => {
  // Hashes instead of the messages, which may be large. A message published anew with the same
  // text still prints: the set is asked only about redelivered ones.
  const known = new Set<string>();
  return (topic, message, isRedelivered) => {
    const [root, command = ''] = topic.split('/');
    if (root !== TopicRoot || command === 'status') return;
    const read = readers.get(command);
    if (!read) {
      console.warn(`MQTTServer unknown command ${TopicRoot}/${command}`);
      return;
    }
    console.info(`MQTTServer received topic: ${topic} message: ${message.length} bytes`);
    const text = createHash('sha256').update(message).digest('base64');
    // Its receipt was lost. That is no second command.
    if (isRedelivered && known.has(text)) return;
    // Noted before it is read, so a message that fails counts as known too, and its redelivery
    // doesn't report the fault again.
    known.add(text);
    forgetOldest(known);
    // Declared outside the `try` so that the fault can carry the reference. It stays undefined if
    // the message can't be read at all.
    let given: unknown;
    try {
      const received = readMessage(read, message);
      given = received.requestRef;
      const payload = resolveDesign(received);
      const variables = readVariables(payload.variables) ?? undefined;
      const reference = checkRequestRef(given, 'request-mqtt');
      // A reference that isn't valid can't be sent back as one, so this status goes out without
      // it.
      if (!reference.ok)
        return sendMQTTStatus({ status: { code: reference.code, message: reference.message } });
      const { requestRef } = reference;
      queuePayload({ ...payload, variables, requestRef, isForeign: true }, 'mqtt');
    } catch (error) {
      const fault =
        error instanceof ReferenceUsed
          ? { code: 'REQUEST_REF_USED', message: `Its labels print only once. ${error.outcome}.` }
          : (error as Error).message;
      sendMQTTStatus(fault, typeof given === 'string' ? given : undefined);
    }
  };
};

type Read = (message: string) => unknown;

const readers = new Map<string, Read>([
  // What isn't even relaxed JSON fails here, and says where.
  ['print', (text) => parseRelaxedJson(text) ?? JSON5.parse(text)],
  [
    'url',
    (link) => {
      if (!link.startsWith(PrintURLPrefix)) throw new Error(`The link must start with ${PrintURLPrefix}`);
      return ParseURLToPayload(link);
    },
  ],
]);

const readMessage = (read: Read, message: Uint8Array): CommandPayload => {
  // Checked on the bytes, before any work is spent on decoding and parsing them.
  if (message.length > MOST_COMMAND_BYTES) throw new Error('The message is too large');
  const command = checkNesting(read(readText(message, 'Send it as UTF-8.')));
  // Text that is just `null` ends here. Other values that are no object pass: `7` has no design
  // and fails in `resolveDesign`.
  if (command === null) throw new Error('The command can not be read');
  return command as CommandPayload;
};
