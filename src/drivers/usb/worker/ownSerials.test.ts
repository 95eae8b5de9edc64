/*
 * Passes one set of shared serials through several searches in a row, since each result depends on
 * what the earlier ones saw.
 */
import { expect, test } from 'vitest';
import { ownSerials } from './ownSerials';

const device = (serial: string, socket: string, address = '7') => ({ serial, socket, address });

test('devices with the same serial are told apart by their sockets', () => {
  const shared = new Set<string>();
  const [own, left, right] = [device('A', '1.1'), device('0000', '1.2'), device('0000', '1.3')];
  expect(ownSerials([own, right], shared)).toEqual(['A', '0000']);
  expect(ownSerials([own, right, left], shared)).toEqual(['A', '0000.1.3', '0000.1.2']);
  // The twin is gone, but `shared` still holds 0000, so the socket stays in the name.
  expect(ownSerials([right], shared)).toEqual(['0000.1.3']);
  const unknown = [device('B', '1', '5'), device('B', '1', '6')];
  expect(ownSerials(unknown, shared)).toEqual(['B.1.5', 'B.1.6']);
});
