/*
 * Draws a dropdown of a printer's papers, headed by an entry with the value null that leaves the
 * choice to the driver.
 */
import { ListField } from '../../widgets/ListField';

/** A paper that a Windows printer's driver knows by its number. */
export interface PaperEntry {
  readonly id: number;
  readonly width: number;
  readonly height: number;
  readonly unit: string;
  readonly name: string;
}

export const DefaultSizeString = 'Driver Defaults';

export const descriptionForPaper = ({ name, width, height, unit }: PaperEntry): string =>
  `${name} (${width} x ${height} ${unit})`;

interface PaperSizeSelectorProps {
  readonly paperSizes: readonly PaperEntry[];
  readonly selectedPaperId: number | null;
  /** Null leaves the paper to the driver. */
  readonly onChange: (id: number | null) => void;
}

export const PaperSizeSelector = ({ paperSizes, selectedPaperId, onChange }: PaperSizeSelectorProps) => {
  // A stored number that this printer doesn't know finds nothing: 99 among the papers 1 and 258
  // shows 'Driver Defaults', on the face and as the current entry. The stored number itself isn't
  // touched.
  const selected = paperSizes.find(({ id }) => id === selectedPaperId);
  const papers = paperSizes.map((paper) => ({ value: paper.id, text: descriptionForPaper(paper) }));
  // Without papers the list is locked, and its face says so even if a number is stored.
  const isEmpty = paperSizes.length === 0;
  return (
    <ListField<number | null>
      face={isEmpty ? 'No Papers Available' : (selected?.name ?? DefaultSizeString)}
      disabled={isEmpty}
      entries={[{ value: null, text: DefaultSizeString }, ...papers]}
      current={selected?.id ?? null}
      onChoose={onChange}
    />
  );
};
