/*
 * Builds tokens around one good set of credentials and changes one aspect at a time, to show which
 * combinations `readCredentials` turns down with null.
 */
import { expect, test } from 'vitest';
import { AppIntegrationRecord } from '../../../model/records';
import { readCredentials } from './channel';

const recordWith = (credentials: object, client = 'till4') => {
  const payload = Buffer.from(JSON.stringify(credentials)).toString('base64url');
  return AppIntegrationRecord({
    integration: { id: 'shop' },
    client: { id: client },
    token: `a.${payload}.b`,
  });
};

/**
 * The channel ends in the ids of the integration and the client, `shop` and `till4`, as
 * `recordWith` sets them by default.
 */
const good = { subToken: 'key', channel: 'ch_shop_till4', userId: 'machine_4711' };

test('A token opens the channel of its own integration only, and names no other folder', () => {
  expect(readCredentials(recordWith(good))).toEqual(good);
  // Where the client id changes along with the channel, the two still match, so the characters of
  // the id alone must cause the null.
  const faults: readonly Parameters<typeof recordWith>[] = [
    [{ ...good, channel: 'ch_shop_till5' }],
    [{ ...good, channel: 'ch_shop_../..' }, '../..'],
    [{ ...good, channel: 'ch_shop_+' }, '+'],
    [{ ...good, userId: '..' }],
    [{ ...good, userId: 'machine_/../..' }],
    [{ ...good, userId: 'machine_\\..' }],
    [{ ...good, subToken: undefined }],
  ];
  for (const fault of faults) expect(readCredentials(recordWith(...fault)), JSON.stringify(fault)).toBeNull();
  expect(readCredentials({ ...recordWith(good), token: 'no token' })).toBeNull();
});
