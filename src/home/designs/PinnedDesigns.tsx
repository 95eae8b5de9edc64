import { memo, startTransition, useEffect, useState } from 'react';
import { reorderPinnedDocumentSync } from '../../actions/window/ui';
import { isEqual } from '../../lib/values';
import { useAppStore } from '../../widgets/appStore';
import { SortableList } from '../../widgets/SortableList';
import type { HomeDocumentEntry } from '../homeState';
import styles from './designs.module.css';
import { PinnedDesign } from './PinnedDesign';

/** More than a window shows. */
const FIRST_DRAWN = 20;

/**
 * The designs that the user keeps at hand, in an order of their own. Hundreds take long to draw: the first ones don't
 * wait for the others, and none is drawn again as long as the list stays.
 */
export const PinnedDesigns = memo(({ designs }: { designs: readonly HomeDocumentEntry[] }) => {
  const { dispatch } = useAppStore();
  const [isWhole, setWhole] = useState(false);
  useEffect(() => startTransition(() => setWhole(true)), []);
  return (
    <SortableList
      ids={designs.map(({ fullPath }) => fullPath)}
      kind="design"
      nameOf={(path) => designs.find(({ fullPath }) => fullPath === path)?.tqcName}
      onMove={(_path, from, to) => dispatch(reorderPinnedDocumentSync(from, to))}
    >
      <ul className={styles.list}>
        {(isWhole ? designs : designs.slice(0, FIRST_DRAWN)).map((design) => (
          <PinnedDesign key={design.fullPath} design={design} />
        ))}
      </ul>
    </SortableList>
  );
}, isEqual);
