import type { JobsOfPrint } from './JobsOfPrint';
import type { LabelRenderer, NumberedLabel } from './LabelRenderer';
import { LabelStrip } from './LabelStrip';

/** So many small ones still travel together quickly. */
const MOST_LABELS = 100;

/**
 * The labels of a print on their way to its jobs. Those that a document puts onto one page become one job: to send
 * each by itself takes longer than to draw it.
 */
export class PageOfLabels {
  private labels: NumberedLabel[] = [];
  private names: string[] = [];
  /** Places that are taken on the page. */
  private taken: number;

  constructor(
    private readonly renderer: LabelRenderer,
    private readonly jobs: JobsOfPrint,
  ) {
    this.taken = renderer.skipped;
  }

  /** Resolves when there is room for the next label. */
  async add(name: string, label: NumberedLabel): Promise<void> {
    const { renderer, jobs } = this;
    const { places } = renderer;
    if (places === null) return jobs.add(name, renderer.finish(label), renderer.dots);
    this.labels.push(label);
    this.names.push(name);
    this.taken += label.drawn.copies;
    if (this.taken < places && this.labels.length < MOST_LABELS) return;
    this.taken %= places;
    await this.end();
  }

  /** Sends those that wait for others. */
  async end(): Promise<void> {
    const { labels, names, renderer, jobs } = this;
    if (labels.length === 0) return;
    this.labels = [];
    this.names = [];
    const name = names.length === 1 ? names[0]! : `${names[0]} to ${names.at(-1)}`;
    const isAlone = labels.length === 1 && !(labels[0]!.drawn.picture instanceof LabelStrip);
    const job = isAlone ? renderer.finish(labels[0]!) : renderer.finishPage(labels);
    await jobs.add(name, job, renderer.dots * labels.length);
  }
}
