/*
 * Plays scripted answers to `TakenJobs` under fake timers and compares what it tells with what is
 * expected. A case's answers are taken one for each question, and ten seconds of faked time are
 * enough for the longest script of four, at a question a second. The last test covers a job that
 * is not followed at all.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AttributeValues } from '../ipp/decode';
import { TakenJobs } from './takenJobs';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const job = (state: number, reason: string, message = 'No contact'): AttributeValues => ({
  'job-id': [1],
  'job-state': [state],
  'job-state-reasons': [reason],
  'job-printer-state-message': [message],
});
const processing = job(5, 'job-printing', '');
const completed = job(9, 'job-completed-successfully', '');

/** As CUPS answers, second by second. */
test.each<[string, (AttributeValues | null)[], string[]]>([
  ['prints', [processing, completed], []],
  ['is forgotten once it has printed', [processing, null], []],
  ['is given up', [job(8, 'processing-to-stop-point')], ['did not print a label: No contact']],
  [
    'can not be converted',
    [processing, job(6, 'job-completed-with-errors', 'Filter failed')],
    ['did not print a label: Filter failed'],
  ],
  ['is cancelled by its device', [job(7, 'processing-to-stop-point')], ['did not print a label: No contact']],
  ['is cancelled by somebody', [job(7, 'job-canceled-by-user')], []],
  [
    'waits for its printer, and prints',
    [job(4, 'resources-are-not-ready'), job(4, 'resources-are-not-ready'), processing, completed],
    ['holds a label back: No contact'],
  ],
  [
    'waits behind a stopped printer',
    [job(3, 'printer-stopped'), processing, completed],
    ['holds a label back: No contact'],
  ],
])('a job that %s', async (_, answers, expected) => {
  const left = [...answers];
  const told: string[] = [];
  // Once the script is used up the answer is null, which ends the following as for a forgotten
  // job.
  const jobs = new TakenJobs(async () => left.shift() ?? null);
  // The job is handed over as processing in each case, since one that is already held would not be
  // followed.
  jobs.follow('Office', processing, (text) => told.push(text));
  await vi.advanceTimersByTimeAsync(10_000);
  expect(told).toEqual(expected);
  // An empty rest shows that the follower did not stop before the last answer. With two equal
  // answers of state 4 it asks twice but tells once.
  expect(left).toEqual([]);
});

test('a job that its owner lets each printer hold is no news', async () => {
  const ask = vi.fn();
  new TakenJobs(ask).follow('Office', job(4, 'job-hold-until-specified'), () => {});
  await vi.advanceTimersByTimeAsync(10_000);
  expect(ask).not.toHaveBeenCalled();
});
