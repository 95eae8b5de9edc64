/*
 * Connects the program by a link to a push service that the test runs, and follows announced rows
 * from their download to the printed label. `start` prepares the data folder with a pinned design,
 * Settings and a key store, and starts the program. The tests then compare three records: what the
 * service was asked for, what the other side learned about this computer, and the texts of the
 * printed PDFs. The service numbers the rows in the order of the announcements, so an added
 * announcement shifts the paths expected after it.
 */
import { chmodSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { wait } from '../src/lib/promises';
import { DataSourceRecord, type ImportRecord } from '../src/model/records';
import { cityDesign } from './designs';
import { startTavrel, Tavrel, testFolder, until } from './helper';
import { obstacles } from './obstacles';
import { printedPdfs, textsOf } from './printed';
import { setupToken, startPushService, userId } from './pushService';
import { freePort } from './servers';

/** Stands in for the program that keeps the user's keys. */
const keyring = `#!/bin/sh
if [ "$1" = store ]; then cat > "$KEYRING"; elif [ -f "$KEYRING" ]; then cat "$KEYRING"; else exit 1; fi
`;

const start = async (settings: object, rows?: Partial<ImportRecord>) => {
  const data = testFolder();
  const downloads = join(data, 'integrations/ch_shop_till4', userId);
  // Unless a test brings its own source of rows, the folder of the downloads is also the batch
  // folder, so that each downloaded file becomes a print job.
  const design = cityDesign(data, rows ?? { batchPath: downloads });
  writeFileSync(join(data, 'Settings'), JSON.stringify({ ...settings, pinnedDocs: [design] }));
  mkdirSync(join(data, 'bin'));
  writeFileSync(join(data, 'bin/secret-tool'), keyring);
  // Without the right to execute it, the script couldn't run as a command.
  chmodSync(join(data, 'bin/secret-tool'), 0o755);
  const http = String(await freePort());
  // The script's folder comes first in PATH, so its `secret-tool` is found before one of the
  // system. The key is kept in a file of the data folder, where a later start with this
  // environment finds it again. `NODE_DEBUG` makes Node report the modules it loads, which the
  // second test looks for in the output.
  const env = {
    PATH: `${join(data, 'bin')}:${process.env.PATH}`,
    KEYRING: join(data, 'bin/key'),
    TAVREL_HTTP_PORT: http,
    NODE_DEBUG: 'module',
  };
  return { data, design, downloads, env, http, app: await startTavrel({ data, env }) };
};

test('Another system is connected by a link, sends rows that print once each, and is removed', async () => {
  const service = await startPushService();
  const { app, data, design, downloads, env } = await start(service.settings);
  const home = await app.home();
  const open = (argument: string) => new Tavrel({ data, args: [argument] }).ended;
  const link = `tavrel://integration/client/${setupToken}`;
  await open(link);
  await home.see('Corner Shop');
  // The same link again, and then one that lacks its last character: neither may open a connection
  // before the user accepts.
  await open(link);
  await open(link.slice(0, -1));
  expect(service.sockets).toEqual([]);
  expect(await obstacles(home)).toEqual([]);
  await home.click('Accept Corner Shop');
  await home.see('Connected');

  const browser = await service.openBrowser();
  await until(async () => browser.states.length > 0, 'The other side learns nothing');
  // The name comes from the pinned design that `start` put into Settings.
  expect(browser.states[0]).toEqual({ printers: [], designs: ['Cities'] });
  const settings = () => readFileSync(join(data, 'Settings'), 'utf8');
  await until(async () => JSON.parse(settings()).integrations.till4.ready, 'The other side is not seen');

  service.announce('City,Zip\nToo early,0\n');
  service.announce('City,Zip\nKassel,34117\n');
  service.announce('City,Zip\nNobody,0\n', undefined, 'browser_4711');
  await home.see('Parcels');
  // Kassel was announced second and so has number 1. The third announcement carries another id and
  // is not fetched.
  expect(service.fetched).toEqual(['/rows/1']);
  expect(readdirSync(downloads)).toEqual(['.tavrel-announced', '1.csv']);
  await home.click('New Label');
  await (await app.design('', 'Data')).see('Parcels');

  // The folder of the downloads is the design's batch folder, too: what comes from now on is printed.
  await open(design);
  await (await app.design('Cities')).click('Allow');
  // Gives the design time to deal with what is already in the folder. Kassel is there and must not
  // be printed: the texts below begin with Bonn.
  await wait(1000);
  service.announce('City,Zip\nBonn,53111\n');
  await printedPdfs(app);
  service.cut();
  await home.see('Not connected');
  service.sendOrders('/rows/4');
  // Dated an hour ahead, while Ulm and Kiel, announced after it, have earlier times. They must
  // arrive all the same, so the latest time seen can't serve as the limit for what is new.
  const timetoken = service.announce('City,Zip\nMainz,55116\n', `${Date.now() + 3_600_000}0000`);
  service.announce('City,Zip\nUlm,89073\n', `${Date.now() + 1}0000`);
  service.announce('City,Zip\nKiel,24103\n', `${Date.now() + 2}0000`);
  service.open();
  await printedPdfs(app, 4);
  // Announced again under its old time, and then the connection breaks once more. Neither may
  // fetch or print Mainz another time.
  service.announce('City,Zip\nMainz,55116\n', timetoken);
  service.cut();
  service.open();
  // Something that should not happen can't be waited for, so a repetition gets four seconds to
  // show itself.
  await wait(4000);
  await home.see('Parcels');
  // Mainz, number 4, is fetched twice, yet the texts below hold it once.
  expect(service.fetched).toEqual(['/rows/1', '/rows/3', '/rows/4', '/rows/4', '/rows/5', '/rows/6']);
  const texts = (await printedPdfs(app)).flatMap(textsOf);
  expect(texts).toEqual(['Bonn 53111', 'Mainz 55116', 'Ulm 89073', 'Kiel 24103']);

  const secrets = /Secret0/;
  for (const text of [settings(), app.log('main.log'), app.log('renderer.log'), app.output])
    expect(text).not.toMatch(secrets);
  for (const { title } of await app.openWindows()) expect(title).not.toMatch(secrets);

  // What is announced while the program is closed prints when the design is open again.
  await app.stop();
  for (const city of ['Trier,54290', 'Jena,07743']) service.announce(`City,Zip\n${city}\n`);
  const later = await startTavrel({ data, env });
  await open(design);
  // Four from before and two new ones.
  await printedPdfs(later, 6);
  expect((await printedPdfs(later)).flatMap(textsOf).slice(-2)).toEqual(['Trier 54290', 'Jena 07743']);

  // A file that no announcement brought; the folder has to go with it.
  writeFileSync(join(downloads, 'left.csv'), '');
  const reopened = await later.home();
  await reopened.click('[aria-label=Settings]');
  await reopened.click('Remove Corner Shop');
  await until(async () => browser.states.at(-1) === null, 'The other side still sees this computer');
  await until(async () => !existsSync(downloads), 'The downloads stay');
  expect(JSON.parse(settings()).integrations).toEqual({});
}, 120_000);

test('Nothing is connected before the user accepts; a later start fetches what was missed, and it prints', async () => {
  const service = await startPushService();
  const config = { integrationClient: { id: 'till4' } };
  const rows = { dataSource: DataSourceRecord({ resource: 'filename_integration', config }) };
  const { app, data, env, http } = await start({ ...service.settings, httpEnabled: true }, rows);
  const home = await app.home();
  await new Tavrel({ data, args: [`tavrel://integration/client/${setupToken}`] }).ended;
  await home.see('Accept Corner Shop');
  const clientLibrary = /node_modules\/mqtt\//;
  // The library for the connection may not even be loaded before the user accepts.
  expect(app.output).not.toMatch(clientLibrary);
  service.refuse('accept=true');
  await home.click('Accept Corner Shop');
  await home.see('The integration service refuses the link (HTTP 404).');
  await home.press('Enter');
  service.refuse('');
  // The refused attempt must leave no connection behind.
  expect(service.sockets).toEqual([]);
  await home.click('Accept Corner Shop');
  await home.see('Connected');
  expect(app.output).toMatch(clientLibrary);

  const browser = await service.openBrowser();
  service.announce('City,Zip\nKassel,34117\n');
  await home.see('Parcels');
  await app.stop();
  await until(async () => browser.states.at(-1) === null, 'The other side still sees this computer');
  const { token } = JSON.parse(readFileSync(join(data, 'Settings'), 'utf8')).integrations.till4;
  // In Settings the token carries this prefix, so it is not kept as plain text there.
  expect(token).toMatch(/^protected:/);
  service.announce('City,Zip\nBonn,53111\nMainz,55116\n');

  await startTavrel({ data, env });
  // Kassel is the first of the two, so this waits for what was announced while the program was
  // closed.
  await until(async () => service.fetched.length === 2, 'Not fetched');
  // The other side prints a design that it was told of.
  const [design] = (await until(async () => browser.states.at(-1), 'Not there again')).designs;
  const query = new URLSearchParams({ design: design!, rows: 'ALL', reloadData: 'true' });
  // The port is the one that `start` chose and passed on in the environment, which this second
  // start shares.
  const answer = await fetch(`http://127.0.0.1:${http}/api/v1/pdf?${query}`);
  const pdf = join(data, 'answer.pdf');
  writeFileSync(pdf, Buffer.from(await answer.arrayBuffer()));
  expect(textsOf(pdf)).toEqual(['Bonn 53111', 'Mainz 55116']);
  // Still two: the PDF was made from the rows already downloaded, although the request asks for
  // them to be reloaded.
  expect(service.fetched).toEqual(['/rows/0', '/rows/1']);
}, 120_000);
