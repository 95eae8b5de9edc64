import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { Button } from '@mantine/core';
import { PinOff } from 'lucide-react';
import { writeClipboardText } from '../../desktop/window/clipboard';
import { request } from '../../messages/window/messages';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { HomeDocumentEntry } from '../homeState';
import { moveToNeighbour } from './arrowKeys';
import { DesignActions } from './DesignActions';
import { DesignPicture, DesignPreview } from './DesignPicture';
import styles from './designs.module.css';
import { TitleAction } from './TitleAction';

/** A pinned design. All of it is the handle by which it is dragged; for the keyboard that is its name. */
export const PinnedDesign = ({ design }: { design: HomeDocumentEntry }) => {
  const { fullPath, tqcName, pngUrl } = design;
  const drag = useSortable({ id: fullPath });
  const open = () => void request('openDesign', { filePath: fullPath, replaceIfMissing: true });
  return (
    <li
      ref={drag.setNodeRef}
      style={{ transform: CSS.Translate.toString(drag.transform), transition: drag.transition }}
      data-dragging={drag.isDragging || undefined}
      {...drag.listeners}
    >
      <DesignPreview design={design} disabled={drag.isSorting}>
        <div className={`${styles.entry} ${styles.pinned}`}>
          <DesignPicture pngUrl={pngUrl} open={open} />
          <div className={styles.pinnedName}>
            <OrvPopper
              on="hover"
              hoverable
              position="bottom left"
              disabled={drag.isSorting}
              trigger={
                <button
                  type="button"
                  ref={drag.setActivatorNodeRef}
                  aria-describedby={drag.attributes['aria-describedby']}
                  data-design-name
                  onClick={open}
                  onKeyDown={moveToNeighbour}
                >
                  {tqcName}
                </button>
              }
              content={
                <>
                  <p className={styles.hint}>Pinned designs can be referenced by name using integrations.</p>
                  <Button size="xs" variant="outline" onClick={() => writeClipboardText(tqcName)}>
                    Copy Name
                  </Button>
                </>
              }
            />
          </div>
          <DesignActions design={design} open={open} />
          <TitleAction
            name="Unpin design"
            icon={<PinOff size={16} strokeWidth={1.75} />}
            onClick={() => request('pinToggled', fullPath)}
          />
        </div>
      </DesignPreview>
    </li>
  );
};
