import { wait } from '../../lib/promises';
import { listOf } from '../../lib/texts';

interface ErrorText {
  readonly title: string;
  readonly text: string;
}

/** What fails together comes within this time. */
const GATHER_MS = 300;

/**
 * Tells the user what other programs could not print, in one box at a time: a batch file can fail in each of its
 * lines. What comes while a box is open is told together in the next one.
 */
export class ErrorBoxes {
  private open: readonly ErrorText[] = [];
  private waiting: ErrorText[] = [];
  private isTelling = false;

  constructor(private readonly show: (title: string, text: string) => Promise<void>) {}

  async add(title: string, text: string): Promise<void> {
    if ([...this.open, ...this.waiting].some((known) => known.title === title && known.text === text)) return;
    this.waiting.push({ title, text });
    if (this.isTelling) return;
    this.isTelling = true;
    while (this.waiting.length > 0) {
      await wait(GATHER_MS);
      this.open = this.waiting;
      this.waiting = [];
      await this.tell(this.open).catch((error) => console.error('ErrorBoxes:', error));
    }
    this.open = [];
    this.isTelling = false;
  }

  private tell([first, ...others]: readonly ErrorText[]): Promise<void> {
    if (!first) return Promise.resolve();
    if (others.length === 0) return this.show(first.title, first.text);
    return this.show('Printing Error', listOf([first, ...others].map(inOneLine)));
  }
}

const inOneLine = ({ title, text }: ErrorText): string => {
  const [begin] = text.split('\n');
  return title === 'Printing Error' ? begin! : `${title}: ${begin}`;
};
