import type { MenuItem } from '../../desktop/main/menu';
import type { Shell, WindowId } from '../../desktop/main/shell';
import type { Size } from '../../desktop/main/windowPlace';
import type { Bounds } from '../../desktop/types';
import type { WindowMeta } from '../../messages/toMain';
import type { NoticesToWindow, NoticeToWindowName } from '../../messages/toWindow';
import { requestCallbacks } from '../../remote/main/requestCallbacks';

/** What opening a window does to it. Remote commands ask for other behaviours than showing it. */
export type ActiveBehavior = 'SHOW' | 'HIDE' | 'MINIMIZE' | 'NONE';

export type WindowCallback = (window: AppWindow) => void;

/** Says where a window is to open; null leaves that to the system, and a mere size the point. */
export type FindPlace = () => Promise<Bounds | Size | null>;

const hasPoint = (place: Bounds | Size): place is Bounds => 'x' in place;

/** In a smaller one the lists of Home would lie on each other. */
const minSize = { width: 960, height: 600 };

/** For the window that takes the place of one that is gone: its design is as it was last saved. */
export const tellLostWork = ({ holdsWork, unsaved, printing, id }: AppWindow): WindowCallback | undefined => {
  if (!holdsWork) return undefined;
  const lost = requestCallbacks.ofWindow(id).filter(({ sender }) => sender === 'person');
  return (window) => {
    const outcomes = lost.flatMap(({ outcome }) => outcome ?? []);
    for (const print of lost) print.callback({});
    window.send('workLost', { unsaved, printing, outcomes });
  };
};

/** One window of the application as the main process sees it. */
export class AppWindow {
  /** The page's identity, once the platform's window exists. */
  id: WindowId | null = null;
  unsaved = false;
  /** Labels wait in the page to be printed. */
  printing = false;
  /** How often the user has cancelled its prints. */
  cancellations = 0;
  /** What to do at the end of each command of other programs that it carries out. */
  private commandEnds: (() => void)[] = [];
  /** The name with which its print began. The print's document goes by it, whatever is saved meanwhile. */
  printName: string | null = null;
  hidden: boolean;
  closed = false;
  /** The design's file itself, whichever link its path leads through. */
  file: string | null = null;
  /** The batch folder whose orders it prints. */
  orderFolder: string | null = null;
  /** Folders that the user chose in this window for files of its design. */
  readonly outputFolders = new Set<string>();
  /** Gives the page its content again after it had to be loaded anew. */
  restore: WindowCallback | null = null;
  /** The page has its state and takes work. */
  private settled = false;
  private waiting: WindowCallback[] = [];
  /** Resolves when the platform's window exists. */
  readonly opened: Promise<WindowId>;

  constructor(
    private readonly shell: Promise<Shell>,
    /** The path of its design, a random identifier, or `HOME_WINDOW_ID`. */
    public name: string,
    /** The place in the application's page; none for a design. */
    readonly windowUrl: string,
    /** What the window is called until its page knows better. */
    public firstTitle: string,
    behavior: ActiveBehavior,
    readonly place?: FindPlace,
  ) {
    this.hidden = behavior === 'HIDE';
    this.opened = this.open(behavior);
  }

  /** Messages arrive in the order sent, the early ones once the page listens. */
  send<N extends NoticeToWindowName>(
    message: N,
    ...payload: NoticesToWindow[N] extends void ? [] : [NoticesToWindow[N]]
  ): void {
    this.run((shell, id) => shell.send(id, message, payload[0]));
  }

  apply(behavior: ActiveBehavior): void {
    if (behavior === 'NONE') return;
    this.hidden = behavior === 'HIDE';
    this.run((shell, id) => {
      if (behavior === 'SHOW') return shell.show(id);
      return behavior === 'HIDE' ? shell.page(id).hide() : shell.page(id).minimize();
    });
  }

  show(): void {
    this.apply('SHOW');
  }

  /** Called while it prints: each label leaves something behind. */
  tidy(): void {
    this.run((shell, id) => shell.page(id).tidy());
  }

  /** Shows a window that the user can't see, and leaves any other where it is. */
  bringIntoSight(): void {
    this.run(async (shell, id) => {
      if ((await shell.page(id).state()) !== 'shown') this.show();
    });
  }

  /** A hidden window may be in sight again: the user can bring it back by the taskbar. */
  async noticeReturn(): Promise<void> {
    if (!this.hidden) return;
    await this.run(async (shell, id) => {
      if ((await shell.page(id).state()) === 'shown') this.hidden = false;
    });
  }

  /** Runs the callback once the page takes work, at once when it does already. */
  whenSettled(callback: WindowCallback): void {
    if (this.settled) callback(this);
    else this.waiting.push(callback);
  }

  settle(): void {
    this.settled = true;
    for (const callback of this.waiting.splice(0)) callback(this);
  }

  /** The page asks for its state, or has died. Answers whether it has lost what it held. */
  startLoading(): boolean {
    if (!this.settled) return false;
    this.settled = false;
    const tell = tellLostWork(this);
    if (tell) this.waiting.unshift(tell);
    this.unsaved = false;
    this.printing = false;
    this.endCommands();
    if (this.restore) this.waiting.unshift(this.restore);
    return true;
  }

  /** Tells the page where its window stands; it hears of later moves by itself. */
  tellBounds(): void {
    this.run(async (shell, id) => shell.send(id, 'windowBounds', await shell.page(id).getBounds()));
  }

  updateMeta({ unsaved, isMereCopy, title }: WindowMeta): void {
    // A template that another program prints is nobody's work.
    this.unsaved = unsaved && !(isMereCopy && this.hidden);
    if (title !== undefined) this.run((shell, id) => shell.setTitle(id, unsaved ? `•${title}•` : title));
  }

  setMenu(menu: readonly MenuItem[]): void {
    this.run(async (shell, id) => shell.setMenu(id, menu));
  }

  /** Whether something would be lost with the window. */
  get holdsWork(): boolean {
    return this.unsaved || this.printing;
  }

  startCommand(onEnd = () => {}): void {
    this.commandEnds.push(onEnd);
  }

  /** A window carries its commands out in order. */
  endCommand(): void {
    this.commandEnds.shift()?.();
  }

  /** The window no longer has the commands that it was given. */
  endCommands(): void {
    for (const end of this.commandEnds.splice(0)) end();
  }

  /** Nobody would miss it. */
  get isIdle(): boolean {
    const hasTask = this.commandEnds.length > 0 || this.orderFolder !== null;
    return this.settled && !hasTask && !this.holdsWork;
  }

  /** Closes the window, or has its page ask the user what to do with the work that it holds. */
  requestClose(): void {
    if (this.holdsWork) this.send('savePrompt', true);
    else this.close();
  }

  close(): void {
    this.run((shell, id) => shell.close(id));
  }

  private async open(behavior: ActiveBehavior): Promise<WindowId> {
    const shell = await this.shell;
    const place = (await this.place?.()) ?? undefined;
    const bounds = place && hasPoint(place) ? place : undefined;
    const show = behavior === 'SHOW' || behavior === 'NONE';
    this.id = await shell.openWindow(this.windowUrl, {
      bounds,
      size: place,
      minSize,
      show,
      title: this.firstTitle,
    });
    return this.id;
  }

  private async run(action: (shell: Shell, id: WindowId) => Promise<unknown>): Promise<void> {
    try {
      const id = await this.opened;
      if (!this.closed) await action(await this.shell, id);
    } catch (error) {
      if (!this.closed) console.error(`AppWindow ${this.name}: ${(error as Error).message}`);
    }
  }
}
