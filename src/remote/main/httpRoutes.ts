/*
 * Serves three print routes: each builds checked commands from a request, passes them to the
 * handler that `commander()` gives at that moment, and turns the answer into JSON, a PNG or a PDF.
 * Fields travel from `fieldsOf` or `bodyOf` through `validated` and `withReference` before the
 * handler sees them. Fields that fail a check throw a `Refusal`, which `app.onError` answers with
 * 400; a batch catches failures per item instead, so one bad item does not stop the rest.
 */
import { open, rm } from 'node:fs/promises';
import { Readable } from 'node:stream';
import { type Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { cors } from 'hono/cors';
import { pngOfLabel } from '../../printers/pictures/png';
import { PrintPath } from '../addresses';
import { type CommandPayload, CommandWarning, MOST_COMMAND_BYTES } from '../command';
import { checkAddress, checkNesting, readText } from '../receivedText';
import { withWrittenNumbers } from '../writtenNumbers';
import { decodedPayload } from './batchPayload';
import type { RequestAnswer } from './command';
import { validatePrintPayload } from './httpRequestFields';
import { checkRequestRef, ReferenceUsed } from './requestRef';

export type HttpCommand = CommandPayload & { readonly requestRef: string };

/** Carries out a checked command; resolves with what it printed. `gone` tells that nobody waits any more. */
export type OnCommand = (
  method: string,
  command: string,
  fields: HttpCommand,
  gone?: AbortSignal,
) => Promise<RequestAnswer>;

/** The caller's own fault, in the words of the reply. */
class Refusal extends Error {}

/** The print API. The command handler is asked for with each request: it may come after the server has started. */
export const printApi = (commander: () => OnCommand | null): Hono => {
  const app = new Hono();
  // Stands first so that preflight OPTIONS requests end here, and error replies of later steps
  // carry the CORS headers that a web page needs to read them.
  app.use(cors());
  const onError = (c: Context) => c.json({ error: 'The request body is too large' }, 413);
  app.use(bodyLimit({ maxSize: MOST_COMMAND_BYTES, onError }));
  app.onError((error, c) => {
    console.error(`HTTPServer ${c.req.method} ${c.req.path}: ${error.message}`);
    return c.json(failureOf(error), error instanceof Refusal || error instanceof CommandWarning ? 400 : 500);
  });
  app.use(async (c, next) => {
    orRefuse(() => checkAddress(c.req.url));
    return next();
  });
  app.notFound((c) => c.json({ error: 'not found' }, 404));
  app.on(['GET', 'POST'], PrintPath, (c) => apiV1Print(c, commander()));
  app.on(['GET', 'POST'], '/api/v1/batch', (c) => apiV1Batch(c, commander()));
  app.on(['GET', 'POST'], '/api/v1/pdf', (c) => apiV1Pdf(c, commander()));
  return app;
};

/** Answers with the label's picture when no printer is named, else once the first label is printed. */
const apiV1Print = async (c: Context, onCommand: OnCommand | null): Promise<Response> => {
  const { method } = c.req;
  const fields = validated(await fieldsOf(c), defaultsFor(method));
  if (!onCommand) return c.json('not configured', 400);
  const command = withReference(fields, `request-http-${method.toLowerCase()}`);
  const { variables } = command;
  // The reply holds one picture, so a GET without printer may carry at most one entry in a
  // `variables` array: two are refused before anything runs.
  if (isPictureRequest(method, command) && Array.isArray(variables) && variables.length > 1)
    refuse('unsupported imageData request');
  const answer = await onCommand(method, 'print', command, c.req.raw.signal);
  if (!('picture' in answer)) return c.json({ success: true });
  const png = await pngOfLabel(answer.picture, { isQuick: true });
  return c.body(new Uint8Array(png), 200, { 'Content-Type': 'image/png' });
};

/** Runs a list of print commands one after another and answers with the list of their results. */
const apiV1Batch = async (c: Context, onCommand: OnCommand | null): Promise<Response> => {
  const { method } = c.req;
  const body = method === 'POST' ? await bodyOf(c) : {};
  const query = c.req.query('payload');
  let payload = isObject(body) ? body.payload : undefined;
  try {
    if (!payload && query) payload = decodedPayload(query);
  } catch {
    return c.json('unknown payload error', 400);
  }
  if (!payload) return c.json('payload missing', 400);
  if (!Array.isArray(payload)) return c.json('payload must be array', 400);
  if (!onCommand) return c.json('no commander', 400);
  const results = [];
  // Each item waits for the one before, and the results keep the payload's order. The reply is 200
  // even if items failed, so callers have to look at each entry.
  for (const item of payload) {
    try {
      const command = withReference(
        validated(item, defaultsFor(method)),
        `request-http-${method.toLowerCase()}`,
      );
      const answer = await onCommand(method, 'print', command);
      results.push('picture' in answer ? { error: 'unsupported imageData request' } : { success: true });
    } catch (error) {
      results.push(failureOf(error as Error));
    }
  }
  return c.json(results);
};

/** Answers with the PDF of all labels. */
const apiV1Pdf = async (c: Context, onCommand: OnCommand | null): Promise<Response> => {
  const given = await fieldsOf(c);
  // Looks at the raw fields, since the next step adds a printer itself. Even `printer: null` is
  // refused, because the test is for the key.
  if (isObject(given) && 'printer' in given) refuse('printer param is not supported on /api/v1/pdf');
  const fields = validated(given, { printer: 'Preview' });
  // The `return` is needed for the types: TypeScript does not narrow `onCommand` after a bare call
  // of `refuse`, whose constant has no type annotation.
  if (!onCommand) return refuse('not configured');
  const command = withReference(fields, `request-http-pdf-${c.req.method.toLowerCase()}`);
  const answer = await onCommand(c.req.method, 'pdf', command, c.req.raw.signal);
  if (!('pdfPath' in answer)) throw new Error('PDF generation failed: no output file produced');
  const { pdfPath } = answer;
  // Once the reply has begun, a missing file could no longer be told.
  const file = (await open(pdfPath)).createReadStream();
  // `close` follows a complete reading as well as a stream destroyed early, so the file is removed
  // in either case. The reply has begun by then, so a failed removal is only logged.
  file.once('close', () => {
    rm(pdfPath).catch((error: Error) => console.warn(`apiV1Pdf: ${pdfPath} stays: ${error.message}`));
  });
  return c.body(Readable.toWeb(file) as ReadableStream, 200, { 'Content-Type': 'application/pdf' });
};

/** A GET request that names no printer wants to see the label. */
export const isPictureRequest = (method: string, { printer }: CommandPayload): boolean =>
  method !== 'POST' && (printer === undefined || printer === null);

/**
 * GET gets no default printer, so that `isPictureRequest` can recognise a request for a picture; a
 * POST without printer goes to `Preview`.
 */
const defaultsFor = (method: string) => (method === 'POST' ? { printer: 'Preview' } : {});

const refuse = (message: string): never => {
  throw new Refusal(message);
};

/**
 * Shared by `app.onError` and the batch, so an item fails in the same form as a whole request.
 * Spreading null adds nothing, which leaves `outcome` out when there is none.
 */
const failureOf = (failure: Error) => {
  const { message } = failure;
  if (failure instanceof CommandWarning) return { warning: message };
  const outcome = failure instanceof ReferenceUsed ? failure.outcome : null;
  return { error: message, ...(outcome && { outcome }) };
};

/** The query's fields, with those of a JSON body laid over them. */
const fieldsOf = async (c: Context): Promise<unknown> => {
  // A repeated key becomes a list, a single one stays a string: `design=A&rows=1&rows=2` gives `{
  // design: 'A', rows: ['1', '2'] }`.
  const query = Object.fromEntries(
    Object.entries(c.req.queries()).map(([key, values]) => [key, values.length > 1 ? values : values[0]]),
  );
  if (c.req.method !== 'POST') return query;
  const hasAll = query.design && (query.variables || query.rows);
  const body = await bodyOf(c, Boolean(hasAll));
  // For `?design=A` with the body `{"design": "B"}` the design is B.
  return isObject(body) ? { ...query, ...body } : body;
};

/** One that was never meant as JSON says nothing to whoever has all fields already. */
const bodyOf = async (c: Context, isOptional = false): Promise<unknown> => {
  const type = c.req.header('Content-Type') ?? '';
  const characterSet = /;\s*charset\s*=\s*"?([^\s;"]+)/i.exec(type)?.[1];
  const bytes = new Uint8Array(await c.req.arrayBuffer());
  // JSON may come under another content type, so a body that starts with `{` or `[` after white
  // space counts too. The cut at 99 bytes keeps the argument list of `fromCharCode` short, as a
  // very long one would throw.
  const isJson = type.includes('json') || /^\s*[{[]/.test(String.fromCharCode(...bytes.subarray(0, 99)));
  // Comes before the decoding, so that bytes in an unreadable encoding can't spoil a request whose
  // query is complete.
  if (isOptional && !isJson) return {};
  const text = orRefuse(() => readText(bytes, ENCODING_HINT, characterSet)).trim();
  if (!text) return {};
  let body: unknown;
  try {
    body = JSON.parse(withWrittenNumbers(text));
  } catch (error) {
    const isForm = !isJson && type.includes('form');
    return refuse(
      `${INVALID_BODY}${isForm ? `, but a form. ${FORM_HINT}` : `: ${(error as Error).message}`}`,
    );
  }
  return orRefuse(() => checkNesting(body));
};

const INVALID_BODY = 'The request body is not valid JSON';
const FORM_HINT =
  'Send {"design": "A", "variables": {"NAME": "Ann"}}, or the same fields in the address in place of a body.';
const ENCODING_HINT =
  'Send it as UTF-8, or name its character set, as in "Content-Type: application/json; charset=windows-1252".';

const validated = (fields: unknown, defaults: { printer?: string }): CommandPayload =>
  orRefuse(() => validatePrintPayload(fields, defaults));

/** What the work finds wrong is the caller's fault. */
const orRefuse = <T>(work: () => T): T => {
  // Catches only what `work` throws at once; the rejection of a promise would pass by. The error's
  // class is lost, so a `CommandWarning` thrown inside would be told as an error, not as a
  // warning.
  try {
    return work();
  } catch (error) {
    return refuse((error as Error).message);
  }
};

const withReference = (fields: CommandPayload, prefix: string): HttpCommand => {
  const check = checkRequestRef(fields.requestRef, prefix);
  return check.ok ? { ...fields, requestRef: check.requestRef } : refuse(`${check.code}: ${check.message}`);
};

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
