/*
 * Packs the program as it is handed out, unpacks it like a user and takes it through an update.
 * The hook before the tests starts a release server, makes a key pair and packs an archive that
 * knows both, so the server must listen before its address is written. The tests share this
 * archive and the releases folder, and install into folders of their own. The long test changes
 * the files on the server step by step, and each step relies on the one before.
 */
import { execFile, execFileSync } from 'node:child_process';
import { generateKeyPairSync } from 'node:crypto';
import {
  copyFileSync,
  createReadStream,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  readlinkSync,
  renameSync,
  rmSync,
  symlinkSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, test } from 'vitest';
import ownMaker from '../maker.json';
import { startTavrel, until } from './helper';
import { obstacles } from './obstacles';
import { printedPdfs } from './printed';

const run = promisify(execFile);
const root = resolve(import.meta.dirname, '..');
const NEXT = '9.0.1';

/**
 * The spaces in this name make each path below a trial for commands that would split it.
 */
const place = mkdtempSync(join(tmpdir(), 'all my programs '));
/**
 * A pair for this run alone: the public key goes into the archive, the private one signs the
 * release.
 */
const keys = generateKeyPairSync('ed25519');
const privateKey = join(place, 'private.pem');
const releases = join(place, 'releases');
let archive = '';

/** The maker's own server: the archive knows its address. */
const server = createServer(({ url }, response) => {
  // Read from disk at each request, so a test changes what is offered by writing to the folder. A
  // missing file is answered with 404.
  createReadStream(join(releases, url!))
    .on('error', () => response.writeHead(404).end())
    .pipe(response);
});

beforeAll(async () => {
  mkdirSync(releases);
  writeFileSync(join(releases, 'releases.json'), '[]');
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  writeFileSync(privateKey, keys.privateKey.export({ type: 'pkcs8', format: 'pem' }));
  const maker = {
    ...ownMaker,
    updates: `http://127.0.0.1:${(server.address() as AddressInfo).port}/releases.json`,
    updateKey: keys.publicKey.export({ type: 'spki', format: 'der' }).toString('base64'),
  };
  writeFileSync(join(place, 'maker.json'), JSON.stringify(maker));
  await run(process.execPath, ['scripts/package.mjs'], {
    cwd: root,
    // A quickly packed archive holds the same files.
    env: { ...process.env, GZIP: '-1', TAVREL_MAKER: join(place, 'maker.json') },
  });
  const name = readdirSync(join(root, 'packaged')).find((file) => /\.(tar\.gz|zip)$/.test(file));
  archive = join(root, 'packaged', name!);
});

afterAll(() => {
  server.close();
  // The first test takes away the right to write, and without it the folders could not be emptied.
  execFileSync('chmod', ['-R', 'u+w', place]);
  rmSync(place, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
});

/** Unpacks the program as a user does, and answers its folder. */
const install = async (name: string): Promise<string> => {
  const folder = join(place, name);
  mkdirSync(folder);
  await run('tar', ['-xf', archive, '-C', folder]);
  return join(folder, readdirSync(folder)[0]!);
};

test('The packed program runs by itself, on any path and in a folder that nobody may write', async () => {
  const folder = await install('read only');
  await run('chmod', ['-R', 'a-w', folder]);
  const { stdout } = await run(join(folder, 'tavrel'), ['--smoke-test']);
  // The \1 repeats the number before the slash, so 12/12 passes and 11/12 does not.
  expect(stdout).toMatch(/\[SMOKE\] RESULT: (\d+)\/\1 passed, 0 failed/);
  expect(readdirSync(join(folder, 'current/app/main')).filter((file) => file.endsWith('.map'))).toEqual([]);

  const app = await startTavrel({
    program: join(folder, 'current/app/main/main.js'),
    args: [join(folder, 'examples/hello.tqc')],
  });
  const design = await app.design('hello', 'Design');
  await design.see('TAVREL-0001');
});

/** The next release: the same program under another version. */
const makeNextRelease = async (): Promise<void> => {
  const folder = await install('next');
  // The folder named after the version is the one that starts with a digit; the link "current"
  // points to it.
  const [old] = readdirSync(folder).filter((name) => /^\d/.test(name));
  renameSync(join(folder, old!), join(folder, NEXT));
  rmSync(join(folder, 'current'));
  symlinkSync(NEXT, join(folder, 'current'));
  const { stdout } = await run('grep', ['-rlF', old!, join(folder, NEXT, 'app')]);
  // The dots of the old version are escaped, because sed takes a bare dot for any character. Only
  // the files that grep has found are rewritten.
  await run('sed', ['-i', `s/${old!.replaceAll('.', '\\.')}/${NEXT}/g`, ...stdout.trim().split('\n')]);
  const name = `Tavrel-${NEXT}-${process.platform}-${process.arch}.tar.gz`;
  await run('tar', [
    '-I',
    'gzip -1',
    '-cf',
    join(releases, name),
    '-C',
    join(folder, '..'),
    folder.split('/').at(-1)!,
  ]);
  await run(process.execPath, ['scripts/release.mjs', privateKey, releases], { cwd: root });
};

/** Processes that run this program. */
const processesOf = (program: string): { pid: number; args: string }[] =>
  readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name))
    .flatMap((pid) => {
      try {
        // Linux keeps the whole command line here, so the program's path and a design's path can
        // both be looked for in it.
        const args = readFileSync(`/proc/${pid}/cmdline`, 'utf8');
        return args.includes(program) && args.includes('--headless') ? { pid: Number(pid), args } : [];
      } catch {
        // A process may end between the listing and the reading, and then counts as not there.
        return [];
      }
    });

test('An installed program takes a signed release, and goes on with the same designs; so does a colleague', async ({
  skip,
}) => {
  if (process.platform !== 'linux') return skip('looks for processes as Linux lists them');
  const folder = await install('installed');
  const program = join(folder, 'current/app/main/main.js');
  await makeNextRelease();
  const list = join(releases, 'releases.json');
  const [release] = JSON.parse(readFileSync(list, 'utf8'));
  // Noted to prove later that a damaged download leaves nothing behind in the program's folder.
  const before = readdirSync(folder);

  const data = join(place, 'data');
  mkdirSync(data);
  const design = join(data, 'Bench.tqc');
  copyFileSync(join(root, 'examples/hello.tqc'), design);
  writeFileSync(join(data, 'Settings'), JSON.stringify({ metric: true }));
  // Somebody else's release.
  writeFileSync(list, JSON.stringify([{ ...release, version: '9.0.2' }]));
  const app = await startTavrel({ program, data });
  const colleague = await startTavrel({ program });
  const home = await app.home();
  await home.click('v4.');
  await home.see('No update needed.');

  writeFileSync(list, JSON.stringify([release]));
  const whole = join(releases, release.file);
  copyFileSync(whole, `${whole}.whole`);
  // The list is right and the file is cut short: the version is offered, and the fault shows only
  // after the download.
  truncateSync(whole, 1_000_000);
  await home.click('Check For Updates');
  await home.see(`Version ${NEXT} is available.`);
  await home.see('Last checked today at');
  expect(await obstacles(home)).toEqual([]);
  await home.click('Download');
  await home.see('The download is damaged.');
  await home.press('Enter');
  expect(readdirSync(folder)).toEqual(before);

  renameSync(`${whole}.whole`, whole);
  await home.click('Download');
  await until(
    () => home.shows('Install'),
    'Not downloaded',
    () => app.output,
    60_000,
  );

  // Who ends now and begins again finds what was downloaded.
  await app.end();
  // Same data and program folder, but a new process: the button to install must be there without
  // another download.
  const next = await startTavrel({ program, data });
  const nextHome = await next.home();
  await nextHome.see('New Label');
  await nextHome.press('Ctrl+O');
  await nextHome.fill('Name', design);
  await nextHome.press('Enter');
  await next.design('Bench');
  await nextHome.click('v4.');
  await nextHome.see(`Quit and relaunch to use ${NEXT}`);
  await nextHome.click('Install');
  expect(await next.ended).toBe(0);

  // Two signs that the change is over: the folder "previous" is gone, and a process runs with the
  // open design among its arguments.
  const started = await until(
    async () =>
      !existsSync(join(folder, 'previous')) && processesOf(program).find(({ args }) => args.includes(design)),
    'The new release has not started',
  );
  expect(readlinkSync(join(folder, 'current'))).toBe(NEXT);
  // This program was started from the old release and has run on while the folder changed beneath
  // it. It must still open a window and print.
  const colleaguesHome = await colleague.home();
  await colleaguesHome.click('New Label');
  const label = await colleague.design();
  await label.click('Print');
  await printedPdfs(colleague);
  await colleague.end();
  // The program started itself again, so the test has no handle on it and ends it by its process
  // number.
  process.kill(started.pid, 'SIGTERM');
  // Waits for all processes of this folder, which is why the colleague is ended before. One still
  // running with this data would take over the start below.
  await until(async () => processesOf(program).length === 0, 'It does not end');

  const again = await startTavrel({ program, data });
  await (await again.home()).see(`v${NEXT}`);
  expect(JSON.parse(readFileSync(join(data, 'Settings'), 'utf8')).metric).toBe(true);
}, 240_000);
