import { reorderPinnedDocumentSync } from '../../actions/window/ui';
import { useAppStore } from '../../widgets/appStore';
import { SortableList } from '../../widgets/SortableList';
import type { HomeDocumentEntry } from '../homeState';
import styles from './designs.module.css';
import { PinnedDesign } from './PinnedDesign';

/** The designs that the user keeps at hand, in an order of their own. */
export const PinnedDesigns = ({ designs }: { designs: readonly HomeDocumentEntry[] }) => {
  const { dispatch } = useAppStore();
  return (
    <SortableList
      ids={designs.map(({ fullPath }) => fullPath)}
      kind="design"
      nameOf={(path) => designs.find(({ fullPath }) => fullPath === path)?.tqcName}
      onMove={(_path, from, to) => dispatch(reorderPinnedDocumentSync(from, to))}
    >
      <ul className={styles.list}>
        {designs.map((design) => (
          <PinnedDesign key={design.fullPath} design={design} />
        ))}
      </ul>
    </SortableList>
  );
};
