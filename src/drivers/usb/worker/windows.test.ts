/*
 * Tests the Windows side mostly without Windows: registry text is built by hand, shell scripts
 * take the place of `reg` and `powershell`, and a named pipe that of a printer's port. What needs
 * a Unix shell or `mkfifo` is skipped on Windows itself.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { PrinterPort } from './windows';
import { attachedPrinters, windowsDevices } from './windowsDevices';

const KEY =
  'HKEY_LOCAL_MACHINE\\SYSTEM\\CurrentControlSet\\Control\\DeviceClasses\\{28d78fad-5a12-11d1-ae5b-0000f803a8c2}';
const INTERFACE = '#{28d78fad-5a12-11d1-ae5b-0000f803a8c2}';

/** What the registry holds of a printer; it stays there when the printer is unplugged. */
const printer = (name: string, attached: boolean) =>
  [
    `${KEY}\\##?#USB#${name}${INTERFACE}`,
    `    DeviceInstance    REG_SZ    USB\\${name.replace('#', '\\')}`,
    '',
    `${KEY}\\##?#USB#${name}${INTERFACE}\\#`,
    `    SymbolicLink    REG_SZ    \\\\?\\USB#${name}${INTERFACE}`,
    '',
    ...(attached
      ? [`${KEY}\\##?#USB#${name}${INTERFACE}\\#\\Control`, '    Linked    REG_DWORD    0x1', '']
      : []),
  ].join('\r\n');

test('Windows lists the attached printers, each interface by itself', () => {
  const registry = [
    printer('VID_0A5F&PID_0120#50J1836', true),
    printer('VID_0A5F&PID_0080#GONE', false),
    printer('VID_0922&PID_0017&MI_01#7&1a2b&0&0001', true),
  ].join('\r\n');
  // The list must match in length too, so GONE, which has no Linked value, may not appear. MI_01
  // becomes interface 1.
  expect(attachedPrinters(`\r\n${registry}\r\n`)).toMatchObject([
    { id: `\\\\?\\USB#VID_0A5F&PID_0120#50J1836${INTERFACE}`, vid: 0x0a5f, pid: 0x0120, serial: '50J1836' },
    { vid: 0x0922, pid: 0x17, interfaceId: 1, serial: '7&1a2b&0&0001' },
  ]);
  expect(attachedPrinters('')).toEqual([]);
});

// The maker is what stands before the product: "Godex RT863i" without "RT863i" leaves "Godex".
// Where nothing is left, as with "Godex G500", or the printer's name ends otherwise, as with
// "Label printer", its first word counts. An empty product cuts nothing off.
test.skipIf(process.platform === 'win32').each([
  ['RT863i', 'Godex RT863i', 'Godex'],
  ['', 'CAB X1', 'CAB X1'],
  ['Godex G500', 'Godex G500', 'Godex'],
  ['Label printer', 'CAB X1', 'CAB'],
  ['ZD421', '', ''],
])('a product "%s" of the printer "%s" is made by "%s"', async (product, found, maker) => {
  const folder = mkdtempSync(join(tmpdir(), 'windows-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const tool = (name: string, lines: readonly string[]) =>
    writeFileSync(join(folder, name), `#!/bin/sh\ncat <<'END'\n${lines.join('\n')}\nEND\n`, { mode: 0o755 });
  tool('reg', [printer('VID_195F&PID_0001#1234', true)]);
  // One line alone is what the real script prints when it finds no printer behind the device.
  tool('powershell', found ? [product, found] : [product]);
  // The folder comes first, so its scripts are found before real tools, while `cat` is still found
  // behind it.
  vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
  onTestFinished(() => void vi.unstubAllEnvs());
  expect(await windowsDevices()()).toMatchObject([{ productName: product, manufacturerName: maker }]);
});

// A named pipe gives back what it is sent, and like a printer keeps a reader waiting when it has nothing.
test.skipIf(process.platform === 'win32')(
  'a port waits for an answer, and hands a late one to the next read',
  async () => {
    const folder = mkdtempSync(join(tmpdir(), 'port-'));
    onTestFinished(() => rmSync(folder, { recursive: true }));
    const path = join(folder, 'pipe');
    execFileSync('mkfifo', [path]);
    const port = new PrinterPort(path);
    // Comes back empty after the first wait, but leaves its read pending; that one takes "late"
    // below.
    expect(await port.read()).toHaveLength(0);
    await port.write(Buffer.from('late'));
    expect(String(await port.read())).toBe('late');
    const soon = port.read();
    await port.write(Buffer.from('abcdefg'), 3);
    // Sent as abc, def and g; how much arrives before a pause ends the answer depends on timing,
    // so only the beginning is certain.
    expect(String(await soon)).toMatch(/^abc/);
    port.close();
  },
);
