import { wait } from '../../lib/promises';
import { SerialQueue } from '../../lib/serialQueue';
import type { AttributeValues } from '../ipp/decode';

const LOOK_MS = 1000;

/** What the protocol calls the states of a job. */
const [PENDING, HELD, STOPPED, CANCELED, ABORTED] = [3, 4, 6, 7, 8];

export const jobAttributes = ['job-state', 'job-state-reasons', 'job-printer-state-message'];

/** Why a job that the system has taken doesn't print, or not yet; null where that is nothing to read. */
const troubleOf = (job: AttributeValues): string | null => {
  const state = Number(job['job-state']?.[0]);
  const reasons = job['job-state-reasons'] ?? [];
  const isLost =
    state === STOPPED ||
    state === ABORTED ||
    (state === CANCELED && !reasons.includes('job-canceled-by-user'));
  const isHeldUp = state === HELD || (state === PENDING && reasons.includes('printer-stopped'));
  if (!isLost && !isHeldUp) return null;
  const why = job['job-printer-state-message']?.[0] || reasons.join(', ');
  return `${isLost ? 'did not print a label' : 'holds a label back'}: ${why}`;
};

/**
 * Follows the jobs that a print system has taken: it may find only then that it can't print them. `ask` gives the state of a
 * job, and null for one that the system has forgotten. A printer's jobs come out in their order, and so they are asked about.
 */
export class TakenJobs {
  private readonly queues = new Map<string, SerialQueue>();

  constructor(private readonly ask: (printer: string, job: number) => Promise<AttributeValues | null>) {}

  follow(printer: string, { 'job-id': ids, 'job-state': states }: AttributeValues, tell: Tell): void {
    const id = Number(ids?.[0]);
    // Its owner lets it hold each job until somebody stands before it.
    if (!id || states?.[0] === HELD) return;
    const queue = this.queues.get(printer) ?? new SerialQueue();
    this.queues.set(printer, queue);
    void queue.add(() => this.see(printer, id, tell));
  }

  private async see(printer: string, id: number, tell: Tell): Promise<void> {
    let told: string | null = null;
    for (;;) {
      // A system that doesn't answer for a moment has forgotten nothing.
      const job = await this.ask(printer, id).catch(() => undefined);
      const trouble = job ? troubleOf(job) : null;
      if (trouble && trouble !== told) tell(trouble);
      told = trouble ?? told;
      if (job === null || (job && !(Number(job['job-state']?.[0]) < STOPPED))) return;
      await wait(LOOK_MS);
    }
  }
}

type Tell = (text: string) => void;
