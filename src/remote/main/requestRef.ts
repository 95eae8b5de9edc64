import { randomUUID } from 'node:crypto';
import type { Command } from './command';

/** A client's own reference. */
const RequestRefPattern = /^[A-Za-z0-9._:-]{1,128}$/;

type RequestRefCheck =
  | { readonly ok: true; readonly requestRef: string; readonly source: 'generated' | 'client' }
  | { readonly ok: false; readonly code: 'REQUEST_REF_INVALID'; readonly message: string };

/** Takes the reference that a command brings, or makes one that begins with the prefix. */
export const checkRequestRef = (requestRef: unknown, prefix: string): RequestRefCheck => {
  if (requestRef === undefined || requestRef === null || requestRef === '')
    return { ok: true, requestRef: newRequestRef(prefix), source: 'generated' };
  if (typeof requestRef !== 'string') return refused('requestRef must be a string');
  if (RequestRefPattern.test(requestRef)) return { ok: true, requestRef, source: 'client' };
  return refused('requestRef must be 1-128 characters; allowed: A-Z a-z 0-9 . _ - :');
};

/** Whoever sends a command again learns what came out of the first one. */
export class ReferenceUsed extends Error {
  constructor(
    wants: Command['wants'],
    readonly outcome: string | null,
  ) {
    super(`HTTPServer ${wants === 'pdf' ? 'pdf' : 'onCommand'} duplicate requestRef`);
  }
}

export const newRequestRef = (prefix: string): string => `${prefix}-${randomUUID()}`;

const refused = (message: string): RequestRefCheck => ({ ok: false, code: 'REQUEST_REF_INVALID', message });
