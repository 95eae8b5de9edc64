import { dirname } from 'node:path';
import type { Protocol } from 'devtools-protocol/types/protocol';
import { type Answer, failure, json, messagePage, ORIGIN, pageFile, withTitle } from './answers';
import type { Connection } from './connection';
import { fileFailure } from './fileFailure';
import { fileOperations, type Operation } from './fileOperations';

interface RequestHandlers {
  /** Answers a message that the application defines. */
  message(name: string, payload: unknown, window: string): Promise<unknown>;
  /** Operations on windows, beside those on files. */
  readonly operations: Readonly<Record<string, Operation>>;
  /** A window begins to load a document. */
  loads(window: string): void;
}

/** Answers every request of every page. Whatever would leave this program, or come from elsewhere, is refused. */
export const answerRequests = (connection: Connection, pages: string, handlers: RequestHandlers): void => {
  const operations: Readonly<Record<string, Operation>> = { ...fileOperations, ...handlers.operations };

  const answerOwn = async (event: Protocol.Fetch.RequestPausedEvent, url: URL): Promise<Answer> => {
    const { request, frameId } = event;
    const [, area, name = ''] = url.pathname.split('/');
    if (area === 'desktop' && Object.hasOwn(operations, name)) {
      // An address without a request of ours can come from a design or its data. Only fonts are loaded by theirs.
      const isFont = name === 'read' && event.resourceType === 'Font';
      if (request.method !== 'POST' && !isFont) return failure(405, 'This needs a POST request');
      try {
        return await operations[name](url.searchParams, bodyOf(request), frameId);
      } catch (error) {
        throw fileFailure(error as Error, url.searchParams.get('path') ?? '');
      }
    }
    if (area === 'rpc' && request.method === 'POST') {
      const payload = JSON.parse(new TextDecoder().decode(bodyOf(request)));
      return json(await handlers.message(name, payload, frameId));
    }
    if (area === 'message') return messagePage;
    if (area === 'message.js') return pageFile(import.meta.dirname, url.pathname);
    // The built page has its fonts with it; the one of a message takes those of the application.
    if (area === 'fonts') return pageFile(dirname(pages), url.pathname);
    const file = await pageFile(pages, url.pathname);
    const title = url.searchParams.get('title');
    return title && url.pathname === '/' ? withTitle(file, title, request.urlFragment) : file;
  };

  const answer = async (event: Protocol.Fetch.RequestPausedEvent): Promise<void> => {
    const { requestId, request, resourceType, frameId } = event;
    const url = new URL(request.url);
    const origin = request.headers.Origin ?? request.headers.origin ?? ORIGIN;
    const isDocument = resourceType === 'Document';
    if (url.origin !== ORIGIN || origin !== ORIGIN) {
      // An answer without content leaves the window where it is.
      if (isDocument) await connection.send('Fetch.fulfillRequest', { requestId, responseCode: 204 });
      else await connection.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
      return;
    }
    if (isDocument) handlers.loads(frameId);
    const fail = (error: unknown) => failure(500, error);
    const answered = await answerOwn(event, url).catch(fail);
    // An answer that is too large to be sent would leave the page waiting.
    await fulfil(requestId, answered).catch((error) =>
      fulfil(requestId, fail(fileFailure(error, url.searchParams.get('path') ?? ''))),
    );
  };

  const fulfil = async (
    requestId: string,
    { status = 200, type, headers = {}, body }: Answer,
  ): Promise<void> => {
    await connection.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: status,
      responseHeaders: Object.entries({
        'Content-Type': type ?? 'application/octet-stream',
        'X-Content-Type-Options': 'nosniff',
        'Cache-Control': 'no-store',
        ...headers,
      }).map(([name, value]) => ({ name, value })),
      body: Buffer.from(body as Uint8Array).toString('base64'),
    });
  };

  connection.on('Fetch.requestPaused', (event) => {
    // A page that has gone in the meantime no longer wants its answer.
    answer(event).catch(() => {});
  });
};

const bodyOf = ({ postDataEntries = [] }: Protocol.Network.Request): Uint8Array =>
  Buffer.concat(postDataEntries.map(({ bytes = '' }) => Buffer.from(bytes, 'base64')));
