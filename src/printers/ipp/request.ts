import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import { type IncomingMessage, type RequestOptions, request } from 'node:http';
import { request as requestSecurely } from 'node:https';
import { pipeline } from 'node:stream/promises';
import { decodeReply, type IppReply } from './decode';
import { encodeRequest, type IppRequest } from './encode';

interface IppExchange extends IppRequest {
  /** Where the request goes: an address, or the socket of a server on this computer. */
  readonly to: string | RequestOptions;
  /** The file that follows the request. */
  readonly document?: string;
  /** How long the other side may be silent. */
  readonly patienceMs: number;
  readonly signal?: AbortSignal;
}

const MOST_REPLY_BYTES = 10_000_000;

/** Asks a printer or print server. Rejects when it can't be reached or answers in another protocol. */
export const askPrinter = async (exchange: IppExchange): Promise<IppReply> => {
  const { to, document, patienceMs, signal } = exchange;
  const head = encodeRequest(exchange);
  const size = document ? (await stat(document)).size : 0;
  const options: RequestOptions = {
    method: 'POST',
    headers: { 'Content-Type': 'application/ipp', 'Content-Length': head.length + size },
    signal,
  };
  const send = typeof to === 'string' && to.startsWith('https:') ? requestSecurely : request;
  const message = typeof to === 'string' ? send(to, options) : send({ ...to, ...options });
  const answer = new Promise<IncomingMessage>((resolve, reject) => {
    message.once('response', resolve).once('error', reject);
  });
  // What breaks off the document may be an answer that came before its end.
  answer.catch(() => {});
  message.setTimeout(patienceMs, () => message.destroy(new Error('The printer does not answer')));
  message.write(head);
  if (document) await pipeline(createReadStream(document), message).catch(() => {});
  else message.end();
  const reply = await answer;
  if (reply.statusCode !== 200) {
    reply.resume();
    throw new Error(`The printer answered with HTTP status ${reply.statusCode}`);
  }
  return decodeReply(await readAll(reply));
};

const readAll = async (reply: IncomingMessage): Promise<Buffer> => {
  const parts: Buffer[] = [];
  let length = 0;
  for await (const part of reply) {
    parts.push(part);
    length += part.length;
    if (length > MOST_REPLY_BYTES) throw new Error('The answer is too long');
  }
  return Buffer.concat(parts);
};
