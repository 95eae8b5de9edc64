import { randomUUID } from 'node:crypto';
import type { Lifecycle } from '../../messages/toMain';
import type { PrintJobRecord } from '../../model/records';
import type { CommandPayload } from '../command';
import { type CutOff, keepChange, keepNoLonger, keepOpen, outcomeOf } from './cutOff';

/** What a command ends with: its picture, its PDF, nothing when it was printed, or the failure. */
export type RequestAnswer =
  | { readonly picture: PrintJobRecord }
  | { readonly pdfPath: string }
  | { readonly error: Error }
  | Readonly<Record<string, never>>;

/** Who has asked for a print: another program, which may wait for an answer, a link, a batch folder, or a person. */
export type Sender = 'http' | 'mqtt' | 'link' | 'order' | 'person';

export interface NewCommand extends Pick<CutOff, 'requestRef' | 'design' | 'content' | 'plan'> {
  readonly sender: Sender;
  /** The id of its window; before one has it, the design's path. */
  readonly window: string;
  readonly wants?: 'print' | 'picture' | 'pdf';
}

export const LINK_REFERENCE = 'request-url';

/** Behind the reference in the ids of other programs' commands: none can have it in its own. */
const SEPARATOR = '/';

/** Whether the sender of that command reads an answer, and no box on this computer. */
export const isOfNetwork = (id: string): boolean => id.includes(SEPARATOR) && !id.startsWith(LINK_REFERENCE);

/** By which its sender knows the command of that id. */
export const referenceOf = (id = ''): string | undefined => id.split(SEPARATOR)[0] || undefined;

/** Labels that somebody has asked for together, from the first to the last one. */
export class Command {
  /** That of its print jobs. */
  readonly id: string;
  readonly requestRef: string;
  readonly sender: Sender;
  /** Another program sent it, also by a link. */
  readonly isOfProgram: boolean;
  readonly wants: 'print' | 'picture' | 'pdf';
  readonly ended: Promise<RequestAnswer>;
  window: string;
  /** The id of the printer that a job of it is on its way to. */
  printer?: string;
  /** Its window has told that it is done with it. */
  isDrawn: boolean;
  /** Until its window has it: photos in it needn't come back for the report. */
  payload?: CommandPayload;
  /** Takes back from its printer what is on the way there. */
  takeBack = (): void => {};
  private standstill = '';
  private isOver = false;
  private printed: RequestAnswer | null = null;
  private print: CutOff;
  private end: (answer: RequestAnswer) => void = () => {};

  constructor(
    { sender, window, wants = 'print', ...asked }: NewCommand,
    private readonly onEnd = () => {},
  ) {
    const { requestRef } = asked;
    this.isOfProgram = sender !== 'order' && sender !== 'person';
    this.id = this.isOfProgram ? `${requestRef}${SEPARATOR}${randomUUID()}` : requestRef;
    this.requestRef = requestRef;
    this.sender = sender;
    this.window = window;
    this.wants = wants;
    this.isDrawn = !this.isOfProgram;
    this.ended = new Promise((resolve) => {
      this.end = resolve;
    });
    this.print = { ...asked, id: this.id, since: Date.now(), labels: 0, onWay: 0 };
    if (wants === 'print') void keepOpen(this.print);
  }

  /** What has come out of it; null for one that prints nothing. */
  get outcome(): string | null {
    return this.wants === 'print' ? outcomeOf(this.print) : null;
  }

  /** How many labels a person has asked for. */
  get planned(): number | undefined {
    return this.print.plan?.labels;
  }

  /** Its window tells how far it is. */
  move(step: Lifecycle): void {
    if (step !== 'PRINT_FINISH') return;
    this.isDrawn = true;
    this.endIfPrinted();
  }

  /** A person learns only while it is drawn which labels can't be. */
  planAgain(plan: CutOff['plan']): void {
    void this.change({ plan });
  }

  /** Nothing of them may reach the printer before this has resolved. */
  labelsOnWay(count: number): Promise<void> {
    return this.change({ onWay: count });
  }

  /** The printer has got so many more of them, and nothing else is on its way there. */
  labelsOut(count: number, isLast = false): Promise<void> {
    const isPrinted = isLast && !this.print.missing;
    if (count > 0) this.standstill = '';
    return this.change({ labels: this.print.labels + count, onWay: 0, isPrinted });
  }

  /** Its labels wait for somebody. Gives what its sender should hear, once for each reason until more have come out. */
  standsFor(reason: string): string | null {
    if (this.isOver || this.standstill === reason) return null;
    this.standstill = reason;
    const text = this.withOutcome(reason);
    // Whoever sends it again must know that its labels still print when the printer goes on.
    return `${text.replace(/\.$/, '')}. The ${text === reason ? 'labels' : 'others'} wait in Tavrel.`;
  }

  /** None is left that could print. */
  lastOut(answer: RequestAnswer = {}): void {
    this.printed = answer;
    this.endIfPrinted();
  }

  /** Some labels can't be drawn. Its sender hears of it once the others are out. */
  leaveOut(missing: string): void {
    void this.change({ isPrinted: false, missing });
  }

  /** Why its labels don't print. Nobody needs to send those again that came out before. */
  withOutcome(reason: string): string {
    const { labels, onWay } = this.print;
    return this.outcome && (labels > 0 || onWay > 0)
      ? `${reason.replace(/\.$/, '')}. ${this.outcome}`
      : reason;
  }

  fail(reason: string): void {
    this.callback({ error: new Error(this.withOutcome(reason)) });
  }

  /** Ends it, once. */
  callback(answer: RequestAnswer): void {
    if (this.isOver) return;
    this.isOver = true;
    this.onEnd();
    if ('error' in answer) this.takeBack();
    if (this.wants === 'print') keepNoLonger(this.print);
    this.end(answer);
  }

  private endIfPrinted(): void {
    if (!this.isDrawn || !this.printed) return;
    if (this.print.missing) this.fail(this.print.missing);
    else this.callback(this.printed);
  }

  private change(change: Partial<CutOff>): Promise<void> {
    this.print = { ...this.print, ...change };
    return keepChange({ ...change, id: this.id });
  }
}
