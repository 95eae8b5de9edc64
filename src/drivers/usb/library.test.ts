/*
 * Checks the real USB library, which other tests replace with a simulated one: prebuilt binaries
 * for five systems must be present, and this system's must load and list devices.
 */
import { readdirSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { getDeviceList } from 'usb';
import { expect, test } from 'vitest';

test('the USB library comes with its binaries, and the one for this system lists the devices', () => {
  const binaries = join(dirname(createRequire(import.meta.url).resolve('usb')), '../prebuilds');
  const systems = ['darwin-x64+arm64', 'linux-arm64', 'linux-x64', 'win32-arm64', 'win32-x64'];
  expect(readdirSync(binaries)).toEqual(expect.arrayContaining(systems));
  expect(getDeviceList()).toBeInstanceOf(Array);
});
