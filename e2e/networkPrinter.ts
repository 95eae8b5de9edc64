import { type ChildProcess, spawnSync } from 'node:child_process';
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, onTestFinished } from 'vitest';
import { canMount, PATH, printedFiles, runProgram } from './programs';
import { freePort } from './servers';
import { network } from './tavrel';

const busConfig = (socket: string) => `
<!DOCTYPE busconfig PUBLIC "-//freedesktop//DTD D-Bus Bus Configuration 1.0//EN"
  "http://www.freedesktop.org/standards/dbus/1.0/busconfig.dtd">
<busconfig>
  <listen>unix:path=${socket}</listen>
  <policy context="default">
    <allow send_destination="*" eavesdrop="true"/><allow eavesdrop="true"/><allow own="*"/><allow user="*"/>
  </policy>
</busconfig>`;

const announcerConfig = `
[server]
host-name=tavrel-test
allow-interfaces=lo
use-ipv6=no
[publish]
publish-workstation=no`;

/** A computer has one announcer, whose file would be in the way of ours. */
const APART = 'mkdir -p /run/avahi-daemon && mount -t tmpfs none /run/avahi-daemon';
const ANNOUNCER = 'exec avahi-daemon -f "$0" --no-drop-root --no-chroot --no-rlimits';

/** What printers have to know to announce themselves. */
let announcerEnv: NodeJS.ProcessEnv = {};

/** For a test file: its printers can announce themselves, to this computer alone where nothing else announces. */
export const announcePrinters = (): void => {
  network.isSearched = true;
  const folder = mkdtempSync(join(tmpdir(), 'announcer-'));
  const programs: ChildProcess[] = [];
  const isAnnounced = spawnSync('avahi-daemon', ['--check'], { env: { ...process.env, PATH } }).status === 0;
  const isPossible = isAnnounced || canMount();
  beforeEach(({ skip }) => skip(!isPossible, 'nothing can announce printers here'));
  beforeAll(async () => {
    if (isAnnounced || !isPossible) return;
    const [socket, busFile, file] = ['bus', 'bus.conf', 'avahi.conf'].map((name) => join(folder, name));
    writeFileSync(busFile!, busConfig(socket!));
    writeFileSync(file!, announcerConfig);
    const bus = [`--config-file=${busFile}`, '--nofork', '--print-address'];
    programs.push(await runProgram('dbus-daemon', bus, 'unix:'));
    announcerEnv = { DBUS_SYSTEM_BUS_ADDRESS: `unix:path=${socket}` };
    const script = ['--mount', 'sh', '-c', `${APART} && ${ANNOUNCER}`, file!];
    programs.push(await runProgram('unshare', script, 'startup complete', announcerEnv));
  });
  afterAll(() => {
    // An announcer whose bus has gone keeps a core busy and doesn't end when asked to.
    for (const program of programs) program.kill('SIGKILL');
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  });
};

export interface PrinterOptions {
  /** In millimetres; without it the printer takes labels of any size. */
  readonly paper?: { readonly width: number; readonly height: number };
  /** How long it prints. */
  readonly seconds?: number;
}

const paperSizes = ({ paper }: PrinterOptions) =>
  paper
    ? `MEMBER integer x-dimension ${paper.width * 100} MEMBER integer y-dimension ${paper.height * 100}`
    : 'MEMBER rangeOfInteger x-dimension 1000-21600 MEMBER rangeOfInteger y-dimension 1000-35600';

export interface PrintedJob {
  readonly pdf: string;
  readonly copies: number;
}

/** A printer on the network, played by a program that isn't ours. */
export class NetworkPrinter {
  private readonly folder = mkdtempSync(join(tmpdir(), 'printer-'));
  private readonly output = join(this.folder, 'printed');
  private process: ChildProcess | null = null;
  private port = 0;
  /** Tests that run at the same time on this computer see each other's printers: each has a name of its own. */
  readonly model: string;

  constructor(name: string) {
    this.model = `${name} ${process.pid}`;
    onTestFinished(() => {
      this.switchOff();
      rmSync(this.folder, { recursive: true, force: true, maxRetries: 10 });
    });
  }

  async start(options: PrinterOptions = {}): Promise<void> {
    this.port = await freePort();
    mkdirSync(this.output);
    const attributes = [
      `ATTR text printer-make-and-model "${this.model}"`,
      'ATTR mimeMediaType document-format-supported application/pdf',
      `ATTR collection media-size-supported { ${paperSizes(options)} }`,
    ];
    writeFileSync(join(this.folder, 'printer.conf'), attributes.join('\n'));
    const command = [
      '#!/bin/sh',
      `sleep ${options.seconds ?? 0}`,
      `cp "$1" "${this.output}/.new"`,
      `mv "${this.output}/.new" "${this.output}/$(date +%s%N)-$IPP_COPIES.pdf"`,
    ];
    writeFileSync(join(this.folder, 'print'), command.join('\n'));
    chmodSync(join(this.folder, 'print'), 0o755);
    await this.switchOn();
  }

  async switchOn(): Promise<void> {
    const { folder, port, model } = this;
    const place = ['-p', String(port), '-n', 'localhost', '-d', folder];
    const ways = ['-a', join(folder, 'printer.conf'), '-c', join(folder, 'print')];
    const options = [...place, ...ways, '-v', model];
    this.process = await runProgram('ippeveprinter', options, 'printer-uuid', announcerEnv);
  }

  /** Asked to end, it may take one more label first. */
  switchOff(): void {
    this.process?.kill('SIGKILL');
  }

  /** What has come out, oldest first, once there are so many. */
  async printed(count: number): Promise<PrintedJob[]> {
    const files = await printedFiles(this.output, count);
    return files.map((pdf) => ({ pdf, copies: Number(/-(\d+)\.pdf$/.exec(pdf)?.[1]) }));
  }
}
