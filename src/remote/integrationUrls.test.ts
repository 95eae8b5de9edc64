/*
 * Checks the addresses of buildIntegrationUrls in three ways: by their exact text for a plain
 * design, by reading them back, and by handing them to real shells. urlsFor builds the variable
 * records and sends them through integrationVariablesFromCanvas, as the program does. Links are
 * read back with ParseURLToPayload, the HTTP address with URL and JSON.parse. The shell tests are
 * skipped on Windows.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { VariableRecord } from '../model/records';
import { buildIntegrationUrls, integrationVariablesFromCanvas } from './integrationUrls';
import { ParseURLToPayload } from './printLink';

const urlsFor = (values: Record<string, string | null>, savedPath = '/labels/Shelf.tqc', printer = 'P1') => {
  const variables = Object.entries(values).map(([compound, value]) => {
    // Reversing puts the name first whether or not a kind precedes it: 'LIST:SIZES' gives the name
    // SIZES and the kind LIST, and 'NAME' gets the kind null. This holds for keys with one colon
    // at most.
    const [name, kind = null] = compound.split(':').reverse() as [string, string?];
    return VariableRecord({ name, kind, value });
  });
  return buildIntegrationUrls({
    savedPath,
    httpPort: 11180,
    printer,
    ...integrationVariablesFromCanvas(variables),
  });
};

test('the addresses of a plain design', () => {
  const encoded = '%7B%22NAME%22:%22Ann%22,%22LIST:SIZES%22:%22M%22%7D';
  const print = '&printer=P1&window=show&copies=1';
  const relaxed = `variables='NAME':'Ann','LIST:SIZES':'M'${print}`;
  // The CALC and TV variables go in but show up in no address, because a command may not set them.
  expect(urlsFor({ NAME: 'Ann', 'LIST:SIZES': 'M', 'CALC:TOTAL': '1', 'TV:$COPY': '1' })).toEqual({
    error: null,
    localCommandURL: `tavrel://print?file=/labels/Shelf.tqc&${relaxed}`,
    mqttURL: `tavrel://print?design=Shelf&${relaxed}`,
    browserURL: `tavrel://print?design=Shelf&variables=${encoded}${print}`,
    apiGetEncodedURL: `http://localhost:11180/api/v1/print?design=Shelf&variables=${encoded}`,
    apiPostURL: `http://localhost:11180/api/v1/print?design=Shelf&variables=${encoded}${print}`,
  });
});

test('a design without values to set, and one that was never saved', () => {
  // The two & in a row are where the variables would stand between their separators.
  expect(urlsFor({}).mqttURL).toBe('tavrel://print?design=Shelf&&printer=P1&window=show&copies=1');
  expect(urlsFor({}).apiGetEncodedURL).toMatch(/design=Shelf&rows=1$/);
  expect(urlsFor({}, '')).toMatchObject({
    error: 'Save the document to view the URLs.',
    mqttURL: null,
  });
});

/**
 * Characters that mean something in quotes, paths, percent encoding or a shell. Each COMMAND piece
 * would print RAN if a shell ran it.
 */
const values = {
  QUOTES: `O'Brien "R&D" \\'x\\' \\"`,
  PATH: 'C:\\images\\new\\',
  MARKS: '100%41 %zz +1 #2 a=b ?c ~ ! * (d) [e] {f} ^ \\& ; |',
  LINES: 'first\nsecond\r\nthird\ttab',
  COMMAND: `$(echo RAN) \`echo RAN\` '; echo RAN; ' "; echo RAN; " \\$(echo RAN)\necho RAN\n`,
  WORDS: 'Zoë 北京 🙂',
  EMPTY: '',
};
const path = `/O'Brien & Söhne/R&D 100%41 #1+2 "x" $(echo RAN);echo RAN.tqc`;
const printer = `Ann's \\ & printer echo RAN`;

test('names and values of any kind come back whole', () => {
  const { localCommandURL, mqttURL, browserURL, apiPostURL } = urlsFor(values, path, printer);
  // The last part of the path without its ending; the local command carries the whole path
  // instead.
  const design = `R&D 100%41 #1+2 "x" $(echo RAN);echo RAN`;
  expect(ParseURLToPayload(localCommandURL!)).toMatchObject({ file: path, printer, variables: values });
  expect(ParseURLToPayload(mqttURL!)).toMatchObject({ design, printer, variables: values });
  expect(ParseURLToPayload(browserURL!)).toMatchObject({ design, printer, variables: values });
  const { searchParams } = new URL(apiPostURL!);
  expect(searchParams.get('design')).toBe(design);
  expect(searchParams.get('printer')).toBe(printer);
  expect(JSON.parse(searchParams.get('variables')!)).toEqual(values);
});

test.skipIf(process.platform === 'win32')(
  'a shell hands the command on whole, also with empty values',
  () => {
    const { localCommandURL } = urlsFor({ FIRST: '', LAST: 'Lee' });
    // `printf %s` gives back the argument just as the shell passed it. Within double quotes the ''
    // of an empty value is plain text, so it arrives.
    const given = execFileSync('sh', ['-c', `printf %s "${localCommandURL}"`], { encoding: 'utf8' });
    expect(ParseURLToPayload(given)).toMatchObject({ variables: { FIRST: '', LAST: 'Lee' } });
  },
);

test.skipIf(process.platform === 'win32')(
  'no value runs in a shell, however the address is quoted',
  { timeout: 60_000 },
  () => {
    // Drops `error`, which is null for a saved design, and leaves the five addresses.
    const addresses = Object.values(urlsFor(values, path, printer)).filter((url) => url !== null);
    expect(addresses).toHaveLength(5);
    for (const address of addresses)
      for (const quoted of [`"${address}"`, `'${address}'`, address])
        for (const shell of ['sh', 'bash']) {
          // `true` prints nothing whatever its arguments are, so any output would come from a
          // piece of the address that ran. Without quotes each & ends a command, and what follows,
          // such as printer=…, is read as an assignment. A shell that exits with an error makes
          // execFileSync throw, which fails the test too.
          const output = execFileSync(shell, ['-c', `true ${quoted}`], { encoding: 'utf8', stdio: 'pipe' });
          expect(output, quoted).toBe('');
        }
  },
);
