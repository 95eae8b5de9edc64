import { expect, test } from 'vitest';
import { makeOnCommand } from './httpCommands';

const stopped: string[] = [];
const onCommand = makeOnCommand({
  resolveDesign: (payload) => ({ ...payload, file: '/a.tqc' }),
  queuePayload: () => true,
  stopCommand: (requestRef) => stopped.push(requestRef),
  sendMQTTStatus: () => {},
});

test('When its caller goes, a picture or document is no longer drawn, but a print goes on', () => {
  const caller = new AbortController();
  const ask = (requestRef: string, command: string, printer?: string) =>
    onCommand('GET', command, { requestRef, design: 'A', rows: '1', printer }, caller.signal);
  ask('picture', 'print');
  ask('document', 'pdf', 'Preview');
  ask('print', 'print', 'Preview');
  caller.abort();
  expect(stopped).toEqual(['picture', 'document']);
});

test.each<[string, unknown]>([
  ['print', { NAME: { first: 'Ann' } }],
  ['pdf', 'NAME:Ann'],
  ['pdf', '7'],
  ['pdf', "[{NAME:'Ann'},'Bob']"],
])('Values that can not be read print nothing (%s %s)', async (command, variables) => {
  const fields = { requestRef: JSON.stringify(variables), design: 'A', variables, printer: 'Preview' };
  await expect(onCommand('POST', command, fields)).rejects.toThrow(/can not be read|neither a text/);
});
