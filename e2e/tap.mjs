import childProcess from 'node:child_process';
import { syncBuiltinESMExports } from 'node:module';
import { join } from 'node:path';

// Loaded into the program under test before its own code. It listens in on the pipe between the program and its
// browser and passes commands of the test into it: the program itself has no door for tests.

const spawn = childProcess.spawn;

childProcess.spawn = (command, args, options) => {
  const child = spawn(command, args, options);
  if (Array.isArray(args) && args.includes('--remote-debugging-pipe') && hasWindows(args)) tap(child);
  return child;
};
syncBuiltinESMExports();

/** Another browser, which draws documents, has its profile elsewhere. */
const hasWindows = (args) => args.includes(`--user-data-dir=${join(process.env.TAVREL_DATA, 'browser')}`);

const tap = (browser) => {
  const [, , , toBrowser, fromBrowser] = browser.stdio;
  const relay = (text) => toBrowser.writable && toBrowser.write(`${text}\0`);
  const report = (message) => process.connected && process.send(message, () => {});
  process.on('message', relay);
  browser.once('exit', () => process.off('message', relay));
  // The test's ear keeps no program alive that would end.
  process.channel?.unref();
  report({ browser: browser.pid });
  let parts = [];
  fromBrowser.on('data', (chunk) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      parts.push(chunk.subarray(start, end));
      report(Buffer.concat(parts).toString());
      parts = [];
      start = end + 1;
    }
    if (start < chunk.length) parts.push(chunk.subarray(start));
  });
};

// A test run that was killed leaves no program behind.
process.once('disconnect', () => process.exit(1));
