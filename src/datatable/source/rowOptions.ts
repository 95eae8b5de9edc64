import type { ImportRecord } from '../../model/records';
import { sideBySide } from '../../render/text/readingOrder';
import type { SelectOption } from '../../widgets/selectOptions';

/** The data rows as options of a list, in data order; the value is a row's index. */
export const rowOptions = ({ header, data }: Pick<ImportRecord, 'header' | 'data'>): readonly RowOption[] =>
  data.map((row, index) => new RowOption(row, header, index));

/** One data row. Most rows are never looked at, so that its text is made when it is first asked for. */
export class RowOption implements SelectOption {
  #label: string | null = null;
  #searchText: string | null = null;

  constructor(
    readonly row: ImportRecord['data'][number],
    readonly header: ImportRecord['header'],
    readonly value: number,
  ) {}

  get parts(): readonly string[] {
    return Object.values(this.row);
  }

  get label(): string {
    this.#label ??= sideBySide(this.#texts);
    return this.#label;
  }

  get searchText(): string {
    this.#searchText ??= this.#texts.join(', ');
    return this.#searchText;
  }

  get #texts(): readonly string[] {
    return this.header.map((name) => this.row[name] ?? '');
  }
}
