/*
 * Publishes raw messages to the handler as the broker would, without any network. Designs are
 * resolved by the real code, while the queue and the status topic are replaced by the lists
 * `commands` and `statuses`. Each test reads both, since a faulty message must leave a status and
 * no command. The handler is made once, so what it remembers of earlier messages lasts through all
 * tests; only the lists are emptied.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { CommandPayload } from '../command';
import { UNREADABLE } from '../givenVariables';
import { makeOnPublish } from './mqttCommands';
import { enforceNoFileOnlyDesign } from './pinnedDesign';

const statuses: unknown[] = [];
const commands: CommandPayload[] = [];

const onPublish = makeOnPublish({
  // This test file itself stands in as the one pinned design, so its own name is what the messages
  // ask for.
  resolveDesign: (payload) =>
    enforceNoFileOnlyDesign(payload, { pinnedDocs: [import.meta.filename], recentDocs: [] }),
  queuePayload: (payload) => {
    // A payload that can't be written as JSON throws here, and the handler would report that as a
    // fault.
    JSON.stringify(payload);
    commands.push(payload);
    return null;
  },
  // A reference is put before its status: a fault with the reference `own` gives two entries, one
  // without a reference gives one.
  sendMQTTStatus: (status, requestRef) =>
    void statuses.push(...(requestRef ? [requestRef, status] : [status])),
});

/**
 * Latin-1 writes one byte per character, so `\xfc` becomes the single byte FC, which is no valid
 * UTF-8.
 */
const publish = (topic: string, message: string, isRedelivered = false) =>
  onPublish(topic, Buffer.from(message, 'latin1'), isRedelivered);

beforeEach(() => {
  statuses.length = 0;
  commands.length = 0;
  vi.spyOn(console, 'info').mockImplementation(() => {});
});

const design = 'mqttCommands.test.ts';
const nested = '['.repeat(100_000) + ']'.repeat(100_000);

// The last column is the whole of what is told. It is empty for the status topic, which is ignored
// lest the program answer itself, and for a command without a reader, whose text isn't even
// parsed.
test.each<[string, string, unknown[]]>([
  ['$TV/print', '7', ['design required']],
  ['$TV/print', "{file: '/etc/passwd'}", ['design required']],
  ['$TV/print', `{design: '${design}', rows: ${nested}}`, ['The command is nested too deeply.']],
  ['$TV/print', ' '.repeat(30_000_000), ['The message is too large']],
  [
    '$TV/print',
    `{design: '${design}', requestRef: 5}`,
    [{ status: { code: 'REQUEST_REF_INVALID', message: 'requestRef must be a string' } }],
  ],
  ['$TV/print', `{design: '${design}', variables: 'NAME:Ann'}`, [UNREADABLE]],
  [
    '$TV/print',
    `{design: '${design}', variables: {NAME: 'M\xfcller'}}`,
    ['The text can not be read as UTF-8. Send it as UTF-8.'],
  ],
  ['$TV/status', `{design: '${design}'}`, []],
  ['$TV/print', '{"design": "A"', [expect.stringContaining('end of input at 1:15')]],
  ['$TV/print', "{design: 'A', variables: {NAME: 'Ann'}", [expect.stringContaining('end of input at 1:39')]],
  ['$TV/url', 'tavrel://print?variables=Ann', ['The command can not be read']],
  ['$TV/url', 'tavrel://batchW10=', ['The link must start with tavrel://print']],
  ['$TV/other', '{', []],
  ['$TV/url', 'tavrel://print?design=No&requestRef=own', ['own', expect.stringContaining('not found')]],
])('what is wrong with a message is told on the status topic (%s %#)', (topic, message, told) => {
  publish(topic, message);
  expect(statuses).toEqual(told);
  expect(commands).toEqual([]);
});

test('each message prints, whatever its reference, but for one that is delivered again', () => {
  const message = (name: string) => `{design: '${design}', variables: {N: '${name}'}, requestRef: 'conv-1'}`;
  publish('$TV/print', message('Ann'));
  publish('$TV/print', message('Ann'), true);
  publish('$TV/print', message('Bo'));
  // Marked as delivered again, but never seen here: the first delivery didn't arrive, so this one
  // has to print.
  publish('$TV/print', message('Cy'), true);
  expect(commands.map(({ variables }) => variables)).toEqual([{ N: 'Ann' }, { N: 'Bo' }, { N: 'Cy' }]);
  expect(statuses).toEqual([]);
});

test('a message reaches its design with its values as they are', () => {
  publish('$TV/print/line 2', `{design: '${design}', copies: '2', variables: "N:'x'", requestRef: 'once'}`);
  expect(commands).toEqual([
    {
      design: null,
      file: import.meta.filename,
      copies: '2',
      variables: { N: 'x' },
      requestRef: 'once',
      isForeign: true,
    },
  ]);
});
