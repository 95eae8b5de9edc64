/*
 * Puts the import section together from the state of dataImport. With a source it shows that
 * source and its date, otherwise the ways to start.
 */
import { useAppState } from '../../widgets/appStore';
import { SharedChoice } from '../shared/SharedChoice';
import { ImportDate } from './ImportDate';
import { RowsHeading } from './RowsHeading';
import { SelectedRow } from './SelectedRow';
import { SourceItem } from './SourceItem';
import { StartingItems } from './StartingItems';

/** Where the design's rows come from, and the one that the label shows. */
export const ImportForm = () => {
  const hasSource = useAppState(({ dataImport }) => dataImport.dataSource !== null);
  // Checked apart from the source, so a source without rows shows no heading and no row field.
  const hasRows = useAppState(({ dataImport }) => dataImport.data.length > 0);
  // The plain div gives SharedChoice a single HTML element to wrap.
  return (
    <section style={{ marginBottom: 12 }}>
      {hasSource ? (
        <>
          <SharedChoice>
            <div>
              <SourceItem />
            </div>
          </SharedChoice>
          <ImportDate />
        </>
      ) : (
        <StartingItems />
      )}
      {hasRows && (
        <>
          <RowsHeading hasSearchOptions />
          <SelectedRow />
        </>
      )}
    </section>
  );
};
