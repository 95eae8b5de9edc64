import { forgetOldest } from '../../lib/forgetOldest';
import type { PrintJobRecord } from '../../model/records';
import { Command, type NewCommand } from './command';
import { cutOffOutcome } from './cutOff';
import { ReferenceUsed } from './requestRef';

/** A window or a printer that has shown no life for so long answers nobody any more. */
const PATIENCE_MS = 2 * 60_000;
const CHECK_MS = 5000;
const SILENT = 'The design does not answer. Open it in Tavrel to see why.';
const STUCK = 'A printer does not respond. Open the design in Tavrel to reset it.';

/** The commands that have not ended, by the id of their print jobs. */
class RequestCallbacks {
  private readonly open = new Map<string, Command>();
  /** What HTTP has had in this run, by its reference. */
  private readonly usedByHttp = new Map<string, Pick<Command, 'id' | 'outcome'>>();
  /** When each window, and each printer, last showed that it works. */
  private readonly lastSigns = new Map<string, number>();
  /** Jobs on their way to a printer: each tells whether that still responds. */
  private readonly prints = new Set<() => void>();
  private check: NodeJS.Timeout | undefined;

  /** Fails for a reference that HTTP has had in this run, and for a command that had begun to print when the program ended. */
  begin(asked: NewCommand): Command {
    const { requestRef, sender, window, wants = 'print', content } = asked;
    const used = sender === 'http' && this.usedByHttp.get(requestRef);
    if (used) {
      const { id, outcome } = used;
      throw new ReferenceUsed(
        wants,
        outcome && this.open.has(id) ? `It is not finished yet. ${outcome}` : outcome,
      );
    }
    const outcome = cutOffOutcome(requestRef, content);
    if (outcome) throw new ReferenceUsed(wants, outcome);
    const command: Command = new Command(asked, () => {
      const { id, outcome } = command;
      this.open.delete(id);
      // Without its picture.
      if (sender === 'http') this.usedByHttp.set(requestRef, { id, outcome });
    });
    this.open.set(command.id, command);
    if (sender !== 'http') return command;
    this.check ??= setInterval(() => this.endForgotten(), CHECK_MS).unref();
    this.showLife(window);
    this.usedByHttp.set(requestRef, command);
    forgetOldest(this.usedByHttp);
    return command;
  }

  get(id: unknown): Command | undefined {
    return this.open.get(id as string);
  }

  /** Those that the window has, or is to get: until then they go by the design's path. */
  ofWindow(id: string | null): readonly Command[] {
    return [...this.open.values()].filter(({ window }) => window === id);
  }

  /** Those whose senders read an answer. */
  ofNetwork(): readonly Command[] {
    return [...this.open.values()].filter(({ sender }) => sender === 'http' || sender === 'mqtt');
  }

  /** Its sender knows how it ended: nothing more of it may print. */
  isOver({ id, isCommanded }: Pick<PrintJobRecord, 'id' | 'isCommanded'>): boolean {
    return isCommanded === true && !this.open.has(id);
  }

  /** The window works: what waits for it goes on waiting. */
  showLife(...places: readonly string[]): void {
    for (const place of places) this.lastSigns.set(place, performance.now());
  }

  /** Runs a print of the window, which for so long can't show any other life. Others may print elsewhere meanwhile. */
  async whilePrinting<T>(
    window: string,
    { id, printer }: Pick<PrintJobRecord, 'id' | 'printer'>,
    isStuck: () => boolean,
    print: () => Promise<T>,
  ): Promise<T> {
    const command = this.get(id);
    if (command) command.printer = printer.id;
    const showLife = () => this.showLife(window, printer.id);
    const look = () => isStuck() || showLife();
    showLife();
    this.prints.add(look);
    try {
      return await print();
    } finally {
      this.prints.delete(look);
      if (command) command.printer = undefined;
      showLife();
    }
  }

  /** Whoever waits for an answer gets one. */
  private endForgotten(): void {
    for (const look of this.prints) look();
    const isSilent = (place: string) => performance.now() - (this.lastSigns.get(place) ?? 0) > PATIENCE_MS;
    for (const command of this.open.values())
      if (command.sender === 'http' && isSilent(command.printer ?? command.window))
        command.fail(command.printer ? STUCK : SILENT);
    // Windows come and go all day.
    for (const place of this.lastSigns.keys()) if (isSilent(place)) this.lastSigns.delete(place);
  }
}

export const requestCallbacks = new RequestCallbacks();
