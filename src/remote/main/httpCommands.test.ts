/*
 * Sends HTTP commands through the real queue to a window that only collects them. The tests then
 * play that window, reporting labels and answering by hand. The collected commands are shared, so
 * a later test also counts those of an earlier one.
 */
import { expect, test, vi } from 'vitest';
import type { Command } from './command';
import { makeQueuePayload } from './handOver';
import { makeOnCommand } from './httpCommands';
import { requestCallbacks } from './requestCallbacks';

const commands: Command[] = [];
const onCommand = makeOnCommand({
  resolveDesign: (payload) => ({ ...payload, file: '/a.tqc' }),
  queuePayload: makeQueuePayload(
    async (_, command) => void commands.push(command),
    () => {},
  ),
  sendMQTTStatus: () => {},
});

test('A reference that was used before is refused with what has come out', async () => {
  const ask = () =>
    onCommand('POST', 'print', { requestRef: 'order-7', design: 'A', rows: '1-2', printer: 'Preview' });
  // Not awaited, as it settles only once the command is answered below.
  const first = ask();
  await vi.waitFor(() => expect(commands).toHaveLength(1));
  const [command] = commands;
  await command!.labelsOut(1);
  const message = 'HTTPServer onCommand duplicate requestRef';
  await expect(ask()).rejects.toMatchObject({
    message,
    outcome: 'It is not finished yet. 1 label has come out',
  });
  // The flag marks these as the last labels, which turns the count into "All its labels".
  await command!.labelsOut(1, true);
  command!.callback({});
  expect(await first).toEqual({});
  await expect(ask()).rejects.toMatchObject({ message, outcome: 'All its labels have come out' });
});

test('When its caller goes, a picture or document is no longer drawn, but a print goes on', async () => {
  const caller = new AbortController();
  const ask = (requestRef: string, command: string, printer?: string) =>
    void onCommand('GET', command, { requestRef, design: 'A', rows: '1', printer }, caller.signal).catch(
      () => {},
    );
  ask('picture', 'print');
  ask('document', 'pdf', 'Preview');
  ask('print', 'print', 'Preview');
  // Three asked here and one left from the test before. The abort listener is added right after
  // queueing, so by now it is in place for the picture and the document.
  await vi.waitFor(() => expect(commands).toHaveLength(4));
  caller.abort();
  // The command of the first test was answered, so it is no longer found here either.
  const isOpen = ({ id }: Command) => requestCallbacks.get(id) !== undefined;
  expect(commands.filter(isOpen).map(({ requestRef }) => requestRef)).toEqual(['print']);
});

test.each<[string, unknown]>([
  ['print', { NAME: { first: 'Ann' } }],
  ['pdf', 'NAME:Ann'],
  ['pdf', '7'],
  ['pdf', "[{NAME:'Ann'},'Bob']"],
])('Values that can not be read print nothing (%s %s)', async (command, variables) => {
  // Each case has its own reference, so none can fail as a duplicate of another.
  const fields = { requestRef: JSON.stringify(variables), design: 'A', variables, printer: 'Preview' };
  await expect(onCommand('POST', command, fields)).rejects.toThrow(/can not be read|neither a text/);
});
