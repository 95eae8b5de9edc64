/*
 * Runs a failure and a finish report through the real message handlers and the real command queue,
 * with a stub that collects the statuses. Empty objects stand in for the context and the error
 * boxes, which a command sent by mqtt doesn't touch here.
 */
import { expect, test, vi } from 'vitest';
import { dispatchMessage } from '../../messages/main/registry';
import { makeQueuePayload } from '../../remote/main/handOver';
import type { RemotePrinting } from '../../remote/main/remotePrinting';
import type { ErrorBoxes } from './errorBoxes';
import type { MainContext } from './mainContext';
import { registerRemoteHandlers } from './remoteRequests';

test('why a command failed is told before its end, also when its window says both at once', async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {});
  const told: unknown[] = [];
  const sendMQTTStatus = (status: unknown) => told.push(status);
  const remote = { sendMQTTStatus, isEnding: false } as unknown as RemotePrinting;
  registerRemoteHandlers({} as MainContext, remote, {} as ErrorBoxes);
  const queuePayload = makeQueuePayload(async () => {}, sendMQTTStatus);
  const { id: requestRef } = queuePayload({ file: '/a.tqc', requestRef: 'a' }, 'mqtt')!;
  // Drops whatever was told while the command was queued.
  told.length = 0;
  const error = 'No paper';
  // The finish status waits for the command's end, so the error gets out first.
  await Promise.all([
    dispatchMessage('commandFailed', { requestRef, error }, '/a.tqc'),
    dispatchMessage('lifecycleStatus', { lifecycle: 'PRINT_FINISH', requestRef }, '/a.tqc'),
  ]);
  expect(told).toEqual([error, { lifecycle: 'PRINT_FINISH' }]);
});
