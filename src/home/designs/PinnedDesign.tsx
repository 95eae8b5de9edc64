/*
 * Renders one entry of the pinned list, which can be dragged, opened, copied by name, duplicated
 * and unpinned. Sorting comes from useSortableEntry, whose props are spread on the list item for
 * the pointer and on the name button for the keyboard. Opening and unpinning are sent as requests,
 * and the entry keeps no state itself.
 */
import { Button } from '@mantine/core';
import { PinOff } from 'lucide-react';
import { writeClipboardText } from '../../desktop/window/clipboard';
import { request } from '../../messages/window/messages';
import { IconButton } from '../../widgets/IconButton';
import { OrvPopper } from '../../widgets/OrvPopper';
import { useSortableEntry } from '../../widgets/SortableList';
import type { HomeDocumentEntry } from '../homeState';
import { moveToNeighbour } from './arrowKeys';
import { DesignActions } from './DesignActions';
import { DesignPicture, DesignPreview } from './DesignPicture';
import styles from './designs.module.css';

/** A pinned design. All of it is the handle by which it is dragged; for the keyboard that is its name. */
export const PinnedDesign = ({ design }: { design: HomeDocumentEntry }) => {
  // The path identifies the design in requests and in sorting; tqcName is only displayed and
  // copied.
  const { fullPath, tqcName, pngUrl } = design;
  // The id has to be the same fullPath that PinnedDesigns passes in ids, or the entry would not be
  // found in the sortable list. While isSorting is set, the preview and the name's hint are
  // disabled so that they don't cover the places to drop on. On the name button, onClick and
  // onKeyDown follow the spread of keyHandle and so win over props of the same name.
  const { isSorting, entry, handle, keyHandle } = useSortableEntry(fullPath);
  // Shared by the picture, the name and the Open button. Recent designs send the same request
  // without replaceIfMissing.
  const open = () => void request('openDesign', { filePath: fullPath, replaceIfMissing: true });
  return (
    <li {...entry} {...handle} data-panel>
      <DesignPreview design={design} disabled={isSorting}>
        <div className={`${styles.entry} ${styles.pinned}`}>
          <DesignPicture pngUrl={pngUrl} open={open} />
          <div className={styles.pinnedName}>
            <OrvPopper
              hoverable
              position="right center"
              disabled={isSorting}
              content={
                <>
                  <p className={styles.hint}>Pinned designs can be referenced by name using integrations.</p>
                  <Button size="xs" variant="outline" onClick={() => writeClipboardText(tqcName)}>
                    Copy Name
                  </Button>
                </>
              }
            >
              <button
                type="button"
                {...keyHandle}
                data-design-name
                onClick={open}
                onKeyDown={moveToNeighbour}
              >
                {tqcName}
              </button>
            </OrvPopper>
          </div>
          <DesignActions design={design} open={open} />
          <IconButton
            size={28}
            position="top center"
            name="Unpin design"
            icon={PinOff}
            onClick={() => request('pinToggled', fullPath)}
          />
        </div>
      </DesignPreview>
    </li>
  );
};
