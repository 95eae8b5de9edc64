/*
 * Prints through a CUPS server that each test starts for itself, and inspects the jobs that come
 * out of it. The program finds that server through the environment it is started with, so the
 * printer must be added before the program starts. Jobs are judged by their options and by the
 * pages of their PDF. The tests also stop, fill or break the print system to see what the user and
 * other programs are told.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { Cups } from './cups';
import { startTavrel, until } from './helper';
import { choosePrinter, openLabel, pageSizes, pictureDpi } from './labels';
import { obstacles } from './obstacles';
import { printEnded } from './printed';
import { followStatus, startServers } from './servers';

test('A printer of the system prints copies in the size of the label; one that is stopped says why', async () => {
  const cups = new Cups();
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  const { app, design } = await openLabel({ env: cups.env });
  await choosePrinter(design, 'Office by the door');
  await design.fill('Copies', '3');
  await design.click('Print');
  // One job is enough: the three copies are pages of the same PDF, as the sizes below show.
  const [job] = await cups.printed(1);
  expect(job!.options).toContain('media=Custom.80x40mm');
  // The system's own programs cut pages to whole points.
  expect(pageSizes(job!.pdf, 0)).toEqual(['80 x 40', '80 x 40', '80 x 40']);
  expect(pictureDpi(job!.pdf)).toEqual(['300 x 300', '300 x 300', '300 x 300']);

  // The office prints its letters on both sides.
  expect(job!.options).toContain('sides=one-sided');
  // Both options are needed, the general one and the one in the driver's own words, so that a
  // default for double-sided printing can't win.
  expect(job!.options).toContain('Duplex=None');

  // A disabled printer still accepts jobs but doesn't print them, so the program has to ask for
  // the state and the reason.
  cups.run('cupsdisable', ['-r', 'Waits for new labels', 'Office']);
  await printEnded(app);
  await design.click('Print');
  await design.see('Office by the door is stopped: Waits for new labels');
  cups.run('cupsenable', ['Office']);
  // The default changes while the print waits. Resume must send the label with the new one, not
  // with options read before the stop.
  cups.run('lpadmin', ['-p', 'Office', '-o', 'MediaType=GlossyFilm']);
  await design.click('Resume');
  expect((await cups.printed(2))[1]!.options).toContain('MediaType=GlossyFilm');
});

test('A print system that holds as many jobs as it can gets the next label later', async () => {
  const cups = new Cups();
  await cups.start({ mostJobs: 1 });
  cups.addPrinter('Office', 'Office by the door');
  const { design } = await openLabel({ env: cups.env });
  await choosePrinter(design, 'Office by the door');
  // A job on hold stays in the queue and takes up the single place there is. Its content doesn't
  // matter, so this test's own source serves as the file.
  const held = ['-H', 'hold', '-o', 'document-format=application/pdf', import.meta.filename];
  cups.run('lp', ['-d', 'Office', ...held]);
  await design.click('Print');
  await design.see('Office by the door is busy');
  // Removing the held job frees the place, and the waiting label must then go out without another
  // click.
  cups.run('cancel', ['-a']);
  expect(await cups.printed(1)).toHaveLength(1);
});

test('A label that the print system has taken and given up is told, whoever has printed it', async () => {
  const cups = new Cups();
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  // With this policy CUPS drops a job that fails and goes on, instead of stopping the printer. The
  // job simply disappears, and the program has to notice that by itself.
  cups.run('lpadmin', ['-p', 'Office', '-o', 'printer-error-policy=abort-job']);
  const { app, get, mqttAddress } = await startServers({ env: cups.env });
  const told = await followStatus(mqttAddress);
  const print = (rows: string) =>
    get('print', { design: 'A', rows, printer: 'System-Office', requestRef: `order-${rows}` });
  await print('1');
  // Row 1 must be through before the device breaks, or it would fail along with row 2.
  await cups.printed(1);
  cups.breakDevice(1);
  await print('2');
  const home = await app.home();
  await home.see('A, row 2: Office by the door did not print a label: No contact');
  // The box may open before the message is here.
  const failures = await until(async () => {
    // Steps of a command are objects, so a plain text marks a failure.
    const texts = told.filter(({ status }) => typeof status === 'string');
    return texts.length > 0 && texts;
  }, 'The status topic tells nothing');
  // Arrays must match in length too, so this also proves that nothing was reported for order-1.
  expect(failures).toMatchObject([
    { requestRef: 'order-2', status: 'Office by the door did not print a label: No contact' },
  ]);
  await home.click('OK');
  await home.click('New Label');
  const untitled = await app.design('Untitled');
  await choosePrinter(untitled, 'Office by the door');
  // The device is still broken. This time no command stands behind the label, and its own window
  // has to tell the failure.
  await untitled.click('Print');
  await untitled.see('Untitled: Office by the door did not print a label: No contact');
});

test("A printer's options are kept with the design and reach each print, also after a new start", async () => {
  const cups = new Cups();
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  const { app, design, path } = await openLabel({ env: cups.env });
  await choosePrinter(design, 'Office by the door');
  await design.see('Size: 80.0 × 40.0 mm');
  await design.click('Media Type: Paper');
  await design.click('Glossy Film');
  await design.click('Size: 80.0 × 40.0 mm');
  await design.see('Driver Sizes');
  await design.click('79"×252"');
  await design.see('Size: 79"×252"');
  expect(await obstacles(design)).toEqual([]);
  await design.press('Ctrl+S');
  // Stopping earlier could leave the file without the options that the second start reads.
  await until(async () => readFileSync(path, 'utf8').includes('GlossyFilm'), 'The design is not saved');
  await app.stop();

  // Apart from the print system, the second start is given only the path of the design, so the
  // options have to come from that file.
  const again = await startTavrel({ args: [path], env: cups.env, pictures: 'Options after a new start' });
  const sameDesign = await again.design('Rack');
  await sameDesign.see('Media Type: Glossy Film');
  await sameDesign.click('Print');
  const [job] = await cups.printed(1);
  expect(job!.options).toContain('MediaType=GlossyFilm');
  // The size chosen from the driver's list goes out under the driver's own name for it, not as a
  // custom measure.
  expect(job!.options).toContain('PageSize=w79h252');
});

test('Another program prints on a printer of the system, and hears when that refuses', async () => {
  const cups = new Cups();
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  const { get } = await startServers({ env: cups.env });
  const print = async (printer: string) => {
    const response = await get('print', { design: 'A', rows: '1-2', printer });
    return response.json();
  };
  expect(await print('System-Office')).toEqual({ success: true });
  // Two rows make two jobs of one page each, unlike copies from a window, which share a job.
  const jobs = await cups.printed(2);
  expect(jobs.flatMap(({ pdf }) => pageSizes(pdf, 0))).toEqual(['102 x 152', '102 x 152']);
  // Rejecting is the counterpart of disabling: the printer runs on but takes no new jobs, so the
  // print fails at once and the caller gets an error.
  cups.run('cupsreject', ['-r', 'Moving house', 'Office']);
  expect((await print('System-Office')).error).toContain('Office by the door');
});

test('A new label that is begun on a printer of Home prints there', async () => {
  const cups = new Cups();
  await cups.start();
  cups.addPrinter('Office', 'Office by the door');
  const app = await startTavrel({ env: cups.env });
  const home = await app.home();
  await home.see('System Printers');
  await home.click('Office by the door');
  // Takes the first outlined button in whatever part of the page is open at the moment.
  await home.click('[data-open] [data-variant=outline]:first-child');
  await home.click('Show Defaults');
  await home.click('Set Default');
  const design = await app.design('Untitled');
  // The screen rounds to two places: the label is 2.625 inches wide, which is the 66.675 mm that
  // the job asks for below.
  await design.see('Size: 2.63 × 1.00"');
  await design.click('Print');
  const [job] = await cups.printed(1);
  expect(job!.options).toContain('media=Custom.66.675x25.4mm');
  // With many labels on a page the size shown is that of the sheet, no longer that of one label.
  await design.click('Many Labels');
  await design.see('Size: 8.50 × 11.00"');
});
