/*
 * Keeps the window's print jobs: those waiting in `queue`, the current one in `job`, and those set
 * aside with their errors. A job is queued, made current by PRINTER_JOB_START_FROM_QUEUE and
 * removed by PRINTER_JOB_FINISHED; finishing one doesn't start the next, which takes another start
 * action. The handlers return a new state or the given one and change nothing in place.
 */
import { type AsideJob, type PrintJobRecord, PrintQueueRecord } from '../records';
import { createReducer } from './createReducer';

export const printQueue = createReducer<PrintQueueRecord>(PrintQueueRecord(), {
  PRINTER_JOB_QUEUED: (state, { job, furtherCopies = [] }) => ({
    ...state,
    queue: [...state.queue, job, ...furtherCopies],
  }),
  PRINTER_JOB_START_FROM_QUEUE: (state) => {
    if (state.job) {
      console.warn('PRINTER_JOB_START_FROM_QUEUE job already exists');
      return state;
    }
    const [job, ...queue] = state.queue;
    if (!job) {
      console.log('PRINTER_JOB_START_FROM_QUEUE queue is empty');
      return state;
    }
    return { ...state, job, queue };
  },
  // The next job only moves to the front and still has to be started: with A current, B and C
  // waiting and C next, A goes aside, no job is current and the queue is C, B.
  PRINTER_JOB_SET_ASIDE: (state, { next }) => ({
    ...state,
    aside: withCurrent(state.aside, state),
    ...nothingSent,
    queue: [next, ...state.queue.filter((waiting) => waiting !== next)],
  }),
  // Swaps the two: with A current and B, C aside, taking up B leaves C, A aside. Kind 'label'
  // makes the error that came back with B go once B finishes.
  PRINTER_JOB_TAKE_UP: (state, { job }) => {
    const taken = state.aside.find((one) => one.job === job);
    if (!taken) return state;
    const others = state.aside.filter((one) => one !== taken);
    return { ...state, ...taken, errorKind: 'label', aside: withCurrent(others, state) };
  },
  PRINTER_JOB_ASIDE_FAILED: (state, { id, error }) => ({
    ...state,
    aside: state.aside.map((one) => (one.job.id === id ? { ...one, error } : one)),
  }),
  PRINTER_JOB_FINISHED: (state, { job, isGivenUp }) => {
    const printed = (finished: PrintJobRecord) => (isGivenUp ? {} : lastPrinted(state, finished));
    const aside = state.job?.id === job.id ? undefined : state.aside.find((one) => one.job.id === job.id);
    if (aside)
      return {
        ...state,
        ...printed(aside.job),
        aside: state.aside.filter((one) => one !== aside),
      };
    if (!state.job) {
      console.log(`PRINTER_JOB_FINISHED requested ${job.id} but current null`);
      return state;
    }
    if (state.job.id !== job.id) {
      console.log(`PRINTER_JOB_FINISHED requested ${job.id} but not current ${state.job.id}`);
      return state;
    }
    // An error of another kind than 'label' is put back after `nothingSent` has cleared it, and so
    // outlasts the job.
    const { error, errorKind } = state;
    return {
      ...state,
      ...nothingSent,
      ...printed(state.job),
      error: errorKind === 'label' ? null : error,
    };
  },
  PRINTER_JOB_GIVEN_UP: (state, { id }) => ({
    ...state,
    queue: state.queue.filter((waiting) => waiting.id !== id),
  }),
  PRINTER_JOB_ERROR: (state, { error, kind = 'pause' }) => ({ ...state, error, errorKind: kind }),
  PRINTER_JOB_WAITS: (state, { id, reason }) =>
    state.job?.id === id ? { ...state, waitReason: reason } : state,
  PRINTER_JOB_CLEAR_ALL: (state) => ({
    ...state,
    ...nothingSent,
    queue: [],
    aside: [],
  }),
  PRINTER_JOB_SPOOLING: (state, action) => {
    console.log(`action: ${JSON.stringify(action)}`);
    const { spoolingProgress, spoolingRemaining = 0 } = action;
    return { ...state, spoolingProgress, spoolingRemaining };
  },
  PRINTER_SET_PARTIAL_JOB: (state, { job }) => ({ ...state, partialJob: job }),
});

/**
 * The handlers read this only when an action arrives, so it may stand below the table.
 */
const nothingSent = { job: null, error: null, waitReason: null } as const;

const withCurrent = (aside: readonly AsideJob[], { job, error }: PrintQueueRecord): readonly AsideJob[] =>
  job ? [...aside, { job, error }] : aside;

/**
 * A job with `isCommanded` set becomes the last job but leaves `lastAsked` as it was.
 */
const lastPrinted = ({ lastAsked }: PrintQueueRecord, finished: PrintJobRecord) => ({
  lastJob: finished,
  lastAsked: finished.isCommanded ? lastAsked : finished,
});
