import { useAppState } from '../../widgets/appStore';
import { SelectedRow } from './SelectedRow';
import { SourceItem } from './SourceItem';
import { StartingItems } from './StartingItems';

/** Where the design's rows come from, and the one that the label shows. */
export const ImportForm = () => {
  const hasSource = useAppState(({ dataImport }) => dataImport.dataSource !== null);
  const hasRows = useAppState(({ dataImport }) => dataImport.data.length > 0);
  return (
    <section>
      {hasSource ? <SourceItem /> : <StartingItems />}
      {hasRows && (
        <>
          <div className="section-heading">Rows</div>
          <SelectedRow />
        </>
      )}
    </section>
  );
};
