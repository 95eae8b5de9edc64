/*
 * Judges a printer's reply and puts a failure into words. A request can fail by its status, or
 * succeed although the job it made has already ended; isJobTaken looks at both, and reasonOf
 * chooses its text by the same split.
 */
import type { IppReply } from './decode';

const statusNames: Readonly<Record<number, string>> = {
  0: 'successful-ok',
  1: 'successful-ok-ignored-or-substituted-attributes',
  2: 'successful-ok-conflicting-attributes',
  1024: 'client-error-bad-request',
  1025: 'client-error-forbidden',
  1026: 'client-error-not-authenticated',
  1027: 'client-error-not-authorized',
  1028: 'client-error-not-possible',
  1029: 'client-error-timeout',
  1030: 'client-error-not-found',
  1031: 'client-error-gone',
  1032: 'client-error-request-entity-too-large',
  1033: 'client-error-request-value-too-long',
  1034: 'client-error-document-format-not-supported',
  1035: 'client-error-attributes-or-values-not-supported',
  1036: 'client-error-uri-scheme-not-supported',
  1037: 'client-error-charset-not-supported',
  1038: 'client-error-conflicting-attributes',
  1039: 'client-error-compression-not-supported',
  1040: 'client-error-compression-error',
  1041: 'client-error-document-format-error',
  1042: 'client-error-document-access-error',
  1280: 'server-error-internal-error',
  1281: 'server-error-operation-not-supported',
  1282: 'server-error-service-unavailable',
  1283: 'server-error-version-not-supported',
  1284: 'server-error-device-error',
  1285: 'server-error-temporary-error',
  1286: 'server-error-not-accepting-jobs',
  1287: 'server-error-busy',
  1288: 'server-error-job-canceled',
};

/**
 * Codes 1 and 2 count as success too, although some attributes were ignored or in conflict. The
 * failures in the table begin at 1024, which is 0x0400.
 */
export const isSuccessful = ({ status }: IppReply): boolean => status < 0x0100;

/**
 * Values of job-state. A reply without that attribute yields NaN, which matches neither, so its
 * job counts as taken.
 */
const [CANCELED, ABORTED] = [7, 8];

/** A printer may take a job and end it in the same answer. */
export const isJobTaken = (reply: IppReply): boolean =>
  isSuccessful(reply) && ![CANCELED, ABORTED].includes(Number(reply.job['job-state']?.[0]));

/**
 * A code that the table lacks is shown in hex: 1289 becomes "status 0x0509".
 */
export const statusName = ({ status }: IppReply): string =>
  statusNames[status] ?? `status 0x${status.toString(16).padStart(4, '0')}`;

/** Why a request failed, in the other side's own words if it has some. */
export const reasonOf = (reply: IppReply): string => {
  // Without a message only the name in brackets remains.
  if (!isSuccessful(reply))
    return [reply.operation['status-message']?.[0], `(${statusName(reply)})`].filter(Boolean).join(' ');
  // The request itself succeeded here, so this text fits only a reply that isJobTaken has turned
  // down.
  const { 'job-state-message': message, 'job-state-reasons': reasons } = reply.job;
  return `The job was ended: ${message?.[0] || reasons?.join(', ') || 'no reason was given'}`;
};
