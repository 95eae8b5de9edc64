/*
 * Follows the default printer through Home: it is chosen, lost, recognised and replaced. Printers
 * are simulated on USB and, where a system printer is needed, by a print server that the test
 * starts. Both reach the program through its environment, so they are set up before it starts;
 * devices can come and go while it runs. Most steps wait for Home to show a change before the next
 * one builds on it, and Settings tells what was kept.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { Cups } from './cups';
import { startTavrel, type Tavrel, until } from './helper';
import { obstacles } from './obstacles';
import { argox, rollo, simulatedUsb } from './usb';

const settings = ({ data }: Tavrel) => JSON.parse(readFileSync(join(data, 'Settings'), 'utf8'));

test('A new user plugs a printer in, makes it the default, chooses the paper, and prints a first label', async () => {
  const usb = simulatedUsb();
  // With `hasAgreed: false` the terms of use still have to be accepted, which the first design
  // window asks for below.
  const app = await startTavrel({ env: usb.env, hasAgreed: false });
  const home = await app.home();
  await home.see('No Printers Detected');
  await home.see('Choose a Printer');
  expect(await obstacles(home)).toEqual([]);

  // Plugged in while Home is already open, so the printer has to appear without a restart.
  usb.plugIn(argox);
  await home.click('Argox CP-3140');
  expect(await obstacles(home)).toEqual([]);
  // Found by its place, directly after the filled button of the part that is open.
  await home.click('[data-open] [data-variant=filled] + button');
  await home.see('Set as Default Printer?');
  expect(await obstacles(home)).toEqual([]);
  // The way on is under the Enter key.
  await home.press('Enter');
  await home.see('1-Color Printing');
  expect(await obstacles(home)).toEqual([]);
  await home.press('Enter');
  await home.click('Use Avery 5163');

  const design = await app.design('Untitled', null);
  await design.see('Last updated: January 1, 2027');
  expect(await obstacles(design)).toEqual([]);
  // Escape must not get round the terms: their button is still there to be clicked in the next
  // step, and only that click makes them go.
  await design.press('Escape');
  await design.click('Yes, I Have Read And I Agree To The Above');
  await design.seeNot('Last updated: January 1, 2027');
  await design.showTab('Print');
  await design.see('10 Labels');
  // The result is dropped on purpose. What was sent so far is taken away, so that the check below
  // finds only what the click on Print sends.
  usb.takeTransfers('A1');
  await design.click('Print');
  await until(
    async () => usb.takeTransfers('A1').some(({ bytes }) => bytes.includes('GW0,0,')),
    'The first label is not printed',
  );
  // `defaultPrinter` is a JSON text inside the JSON of Settings and has to be parsed a second
  // time. That `fullColor` is off comes from the step about 1-color printing.
  const { defaultPrinter, fullColor } = settings(app);
  expect([JSON.parse(defaultPrinter).name, fullColor]).toEqual(['Argox CP-3140', false]);

  await home.click('Built-in USB and System Printer Drivers May Conflict');
  await home.see('Choose a source:');
  expect(await obstacles(home)).toEqual([]);
  await home.click('Use only...USB Thermal Printers');
  await home.seeNot('Built-in USB and System Printer Drivers May Conflict');
  await home.see('Looking for a System Printer?');
  // Choosing the USB drivers alone is kept as the system source being switched off.
  expect(settings(app).PRINTER_SOURCE_SYSTEM).toBe(false);
});

test('A page begins with a sheet, as the settings say and not as the label printer beside it is', async () => {
  const usb = simulatedUsb(rollo);
  const app = await startTavrel({ env: usb.env });
  const home = await app.home();
  await home.see('ROLLO X1038');
  await home.click('New Page');
  await home.see('Use Avery 5163');
  expect(await obstacles(home)).toEqual([]);
  await home.click('Use Avery 5160');
  const design = await app.design('Untitled');
  // The sheet decides the 30 labels, and the resolution is that of the settings, although a label
  // printer is plugged in.
  await design.see('30 Labels');
  await design.see('300 DPI');
  await design.see('Vectorize');
});

test('Home says that the default printer is gone, and makes another the default', async () => {
  const usb = simulatedUsb(argox);
  const cups = new Cups();
  // The server must be running before a printer is added to it and before its environment is
  // handed to the program.
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  const app = await startTavrel({ env: { ...usb.env, ...cups.env } });
  const home = await app.home();
  await home.click('Argox CP-3140');
  await home.click('Use Argox CP-3140 as Default');
  await home.click('Set Default');
  await home.see('Default');

  // One of the same kind takes its place.
  usb.unplug('A1');
  // The kind is the same but the serial number is A2 instead of A1. Home lists it under the same
  // name and must still call the default unavailable, since a serial number tells two devices
  // apart.
  usb.plugIn({ ...argox, serial: 'A2' });
  await home.see('Default Printer Unavailable');
  await home.see('Argox CP-3140');
  await home.click('Default Printer Unavailable');
  await home.see('is plugged in and turned on');
  expect(await obstacles(home)).toEqual([]);
  await home.press('Escape');

  await home.click('Office by the door');
  await home.click('Use Office by the door as Default');
  // The USB printer above became the default without this question; for the system printer the
  // user has to give the resolution.
  await home.see('What is the DPI of this printer?');
  expect(await obstacles(home)).toEqual([]);
  await home.click('Black and White');
  await home.click('600');
  await home.click('Set Default');
  await home.seeNot('Default Printer Unavailable');
  await until(async () => settings(app).defaultDPI === 600, 'The resolution is not kept');
  expect(settings(app).fullColor).toBe(false);

  await home.click('New Label');
  const design = await app.design('Untitled');
  // The value of an input isn't part of the page's text, so the fields themselves are searched for
  // the printer's name.
  await until(
    () =>
      design.evaluate(() =>
        [...document.querySelectorAll('input')].some(({ value }) => /by the door/.test(value)),
      ),
    'The new label is not for the default printer',
  );
  await design.see('600 DPI');
});

test('The default printer is known again in another socket; under another name it can be chosen anew', async () => {
  const usb = simulatedUsb();
  // Nothing but its kind tells it from others.
  const printer = { serial: '', vid: 0x0fe6, pid: 0x811e, product: 'Printer' };
  usb.plugIn(printer);
  const cups = new Cups();
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  const app = await startTavrel({ env: { ...usb.env, ...cups.env } });
  const home = await app.home();
  await home.click('Phomemo PM246');
  await home.click('Use Phomemo PM246 as Default');
  await home.click('Set Default');
  await home.see('Built-in USB and System Printer Drivers May Conflict');
  usb.unplug('');
  await home.see('Default Printer Unavailable');
  // Vendor, product and the missing serial number are as before and only the port differs, so it
  // counts as the same printer. In the test above, a different serial number prevented just that.
  usb.plugIn({ ...printer, port: 2 });
  await home.seeNot('Default Printer Unavailable');

  await home.click('Office by the door');
  await home.click('Use Office by the door as Default');
  await home.click('Set Default');
  await home.see('Built-in USB and System Printer Drivers May Conflict');
  cups.addPrinter('Front', 'Front desk');
  // `lpadmin -x` deletes the queue. Front was added before, so the system has a printer to offer
  // all the time.
  cups.run('lpadmin', ['-x', 'Office']);
  await home.click('Default Printer Unavailable');
  // The message has to use the description that the user knows, not the queue's name "Office".
  await home.see('Make sure your printer Office by the door is plugged in');
  await home.press('Escape');
  await home.click('Front desk');
  await home.click('Use Front desk as Default');
  await home.click('Set Default');
  await home.seeNot('Default Printer Unavailable');
});
