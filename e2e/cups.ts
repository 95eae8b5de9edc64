/*
 * Runs a private CUPS server out of a temporary folder, with a backend that stores each job as
 * files instead of sending it to a device. A test calls `start` first, which waits for the
 * server's socket and arranges the cleanup, then adds printers and prints with `env` set, so that
 * clients reach this server and not the system's. The backend leaves a PDF and its options side by
 * side, and `printed` picks them up as pairs. All printers added here share that one backend and
 * its output folder.
 */
import { execFileSync } from 'node:child_process';
import { once } from 'node:events';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';
import { PATH, printedFiles, runProgram } from './programs';
import { until } from './tavrel';

const PROGRAMS = '/usr/lib/cups';

/** A label printer's driver: papers, any other size, a kind of media. It prints PDF. */
const driver = `*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "LABEL.PPD"
*Manufacturer: "Test"
*Product: "(Label)"
*ModelName: "Label"
*ShortNickName: "Label"
*NickName: "Label"
*PSVersion: "(3010.000) 0"
*cupsManualCopies: True
*cupsFilter2: "application/vnd.cups-pdf application/pdf 0 -"
*OpenUI *PageSize/Media Size: PickOne
*DefaultPageSize: w288h432
*PageSize w288h432/4x6: ""
*PageSize w79h252/Address: ""
*CloseUI: *PageSize
*OpenUI *PageRegion: PickOne
*DefaultPageRegion: w288h432
*PageRegion w288h432/4x6: ""
*PageRegion w79h252/Address: ""
*CloseUI: *PageRegion
*DefaultImageableArea: w288h432
*ImageableArea w288h432: "0 0 288 432"
*ImageableArea w79h252: "0 0 79 252"
*DefaultPaperDimension: w288h432
*PaperDimension w288h432: "288 432"
*PaperDimension w79h252: "79 252"
*MaxMediaWidth: "612"
*MaxMediaHeight: "2000"
*HWMargins: 0 0 0 0
*CustomPageSize True: ""
*ParamCustomPageSize Width: 1 points 20 612
*ParamCustomPageSize Height: 2 points 20 2000
*ParamCustomPageSize WidthOffset: 3 points 0 0
*ParamCustomPageSize HeightOffset: 4 points 0 0
*ParamCustomPageSize Orientation: 5 int 0 3
*OpenUI *Duplex/Two-Sided: PickOne
*DefaultDuplex: DuplexNoTumble
*Duplex None/Off: ""
*Duplex DuplexNoTumble/Long Edge: ""
*CloseUI: *Duplex
*OpenUI *MediaType/Media Type: PickOne
*DefaultMediaType: Paper
*MediaType Paper/Paper: ""
*MediaType GlossyFilm/Film: ""
*CloseUI: *MediaType
`;

/**
 * `pdf` is the path of the file, while `options` is the text itself.
 */
export interface SystemJob {
  readonly pdf: string;
  /** As the driver's programs were told. */
  readonly options: string;
}

/** A print system of its own, with the real server. */
export class Cups {
  /**
   * Must stay the first field, as the others build their paths from it when the object is made.
   */
  private readonly folder = mkdtempSync(join(tmpdir(), 'cups-'));
  private readonly output = join(this.folder, 'printed');
  private readonly socket = join(this.folder, 'cups.sock');
  readonly env = { CUPS_SERVER: this.socket };

  /** `mostJobs`: how many it holds at a time. */
  async start({ mostJobs = 500 } = {}): Promise<void> {
    const { folder, output, socket } = this;
    // Its filters run as another user.
    chmodSync(folder, 0o755);
    for (const name of ['programs/backend', 'server', 'state', 'cache', 'spool/tmp', 'printed'])
      mkdirSync(join(folder, name), { recursive: true });
    // The backend may run as an unprivileged user and has to create its files here.
    chmodSync(output, 0o777);
    // The system's filters and helpers are linked in. Its backends are left out, so the one
    // written below is the only device.
    for (const name of readdirSync(PROGRAMS))
      if (name !== 'backend') symlinkSync(join(PROGRAMS, name), join(folder, 'programs', name));
    const device = join(folder, 'programs/backend/folder');
    // Called without arguments, a backend is asked to list devices, and this one names none. For
    // job 7 it writes 7.options, then 7.new, and renames that to 7.pdf last, so whoever sees the
    // PDF finds it complete and its options beside it.
    writeFileSync(
      device,
      `#!/bin/sh\n[ $# -eq 0 ] && exit\necho "$5" > "${output}/$1.options"\ncat > "${output}/$1.new"\nmv "${output}/$1.new" "${output}/$1.pdf"\n`,
    );
    chmodSync(device, 0o755);
    const files = { ServerBin: 'programs', ServerRoot: 'server', StateDir: 'state', CacheDir: 'cache' };
    const places = {
      ...files,
      RequestRoot: 'spool',
      TempDir: 'spool/tmp',
      ErrorLog: 'log',
      AccessLog: 'access',
    };
    const lines = Object.entries(places).map(([name, place]) => `${name} ${join(folder, place)}`);
    const [filesConfig, config] = [join(folder, 'files.conf'), join(folder, 'cupsd.conf')];
    writeFileSync(filesConfig, ['SystemGroup root', ...lines].join('\n'));
    // Lets every operation through without a login, so lpadmin can add printers here.
    const allowAll = '<Limit All>\nOrder deny,allow\nAllow all\n</Limit>';
    writeFileSync(
      config,
      `Listen ${socket}\nBrowsing Off\nMaxJobs ${mostJobs}\n<Policy default>\n${allowAll}\n</Policy>\n`,
    );
    // `-f` keeps the server in the foreground, so this process is the server itself: killing it
    // and awaiting its exit really ends it before its folder is removed.
    const server = await runProgram('cupsd', ['-f', '-c', config, '-s', filesConfig]);
    onTestFinished(async () => {
      server.kill();
      await once(server, 'exit');
      rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
    });
    await until(async () => existsSync(socket), 'The print system does not start');
  }

  addPrinter(name: string, description: string): void {
    const file = join(this.folder, 'label.ppd');
    writeFileSync(file, driver);
    // Needs the running server. After `-p`, the `-E` enables the printer and lets it accept jobs,
    // and the scheme of `folder:/` is the file name of the backend.
    this.run('lpadmin', ['-p', name, '-D', description, '-E', '-v', 'folder:/', '-P', file]);
  }

  /** From now on the printer's device takes no job, and ends with this code. */
  breakDevice(code: number): void {
    const device = join(this.folder, 'programs/backend/folder');
    // Overwriting keeps the file's mode, so it stays executable. The job is still read to its end,
    // so that the filter before it doesn't fail on a closed pipe.
    writeFileSync(
      device,
      `#!/bin/sh\n[ $# -eq 0 ] && exit\ncat > /dev/null\necho "ERROR: No contact" >&2\nexit ${code}\n`,
    );
  }

  /** Runs one of its own tools. */
  run(tool: string, args: readonly string[]): void {
    // `env` comes last, to win over a CUPS_SERVER that is already set. A tool that fails throws,
    // with its error output in the message.
    const env = { ...process.env, PATH, ...this.env };
    execFileSync(tool, args, { env, stdio: ['ignore', 'ignore', 'pipe'] });
  }

  /** What has come out, oldest first, once there are so many. */
  async printed(count: number): Promise<SystemJob[]> {
    const files = await printedFiles(this.output, count);
    // Only the ending is replaced, 7.pdf to 7.options, wherever else "pdf" may stand in the path.
    return files.map((pdf) => ({ pdf, options: readFileSync(pdf.replace(/pdf$/, 'options'), 'utf8') }));
  }
}
