/*
 * Lists recent designs, of which at most one path is expanded to show its picture and actions. The
 * parent owns that path: a click on a name calls toggle, and the new value comes back through
 * expanded. Because expanding shifts the entries under the pointer, a double click is followed on
 * the window instead of on the entry.
 */
import { ChevronDown, ChevronRight, Pin, X } from 'lucide-react';
import type { MouseEvent } from 'react';
import { request } from '../../messages/window/messages';
import { IconButton } from '../../widgets/IconButton';
import type { HomeDocumentEntry } from '../homeState';
import { moveToNeighbour } from './arrowKeys';
import { DesignActions } from './DesignActions';
import { DesignPicture, DesignPreview } from './DesignPicture';
import styles from './designs.module.css';

interface RecentDesignsProps {
  readonly designs: readonly HomeDocumentEntry[];
  /** Path of the design that is expanded. */
  readonly expanded: string | null;
  /**
   * Gets the fullPath of the entry whose name was clicked, or whose pin or remove button was used.
   */
  readonly toggle: (path: string) => void;
}

/** The designs that were opened or saved last. */
export const RecentDesigns = ({ designs, expanded, toggle }: RecentDesignsProps) => (
  <ul className={styles.list}>
    {designs.map((design) => (
      <li key={design.fullPath}>
        <RecentDesign
          design={design}
          isExpanded={design.fullPath === expanded}
          toggle={() => toggle(design.fullPath)}
        />
      </li>
    ))}
  </ul>
);

interface RecentDesignProps {
  readonly design: HomeDocumentEntry;
  readonly isExpanded: boolean;
  readonly toggle: () => void;
}

/**
 * Its expanded state comes from comparing paths in the list above, so expanding one entry
 * collapses the one before.
 */
const RecentDesign = ({ design, isExpanded, toggle }: RecentDesignProps) => {
  const { fullPath, tqcName, pngUrl } = design;
  const open = () => void request('openDesign', { filePath: fullPath });
  const Chevron = isExpanded ? ChevronDown : ChevronRight;
  /** The first click moves the entries: the second one means the same design, wherever it falls. */
  const openBySecondClick = ({ target, detail }: MouseEvent) => {
    // Only the first click of a series arms the listener: detail is 1 for it, 2 for the second,
    // and 0 for a click made with the keyboard. Buttons other than the name are left out, so
    // clicking Duplicate twice does not also open the design.
    if (detail !== 1 || (target as Element).closest('button:not([data-design-name])')) return;
    // Remembers this design through open, whatever the second click lands on. A later, separate
    // click has detail 1 again and merely uses up the listener.
    const onNextClick = (next: { detail: number }) => next.detail === 2 && open();
    // This runs in the capture phase below the window, so the click in progress has already passed
    // there and cannot trigger the new listener. Capturing on the window also gets the next click
    // before an entry handles it, and once removes the listener after that click, opened or not.
    addEventListener('click', onNextClick, { once: true, capture: true });
  };
  return (
    <DesignPreview design={design}>
      <div
        className={`${styles.entry} ${styles.recent}`}
        data-expanded={isExpanded || undefined}
        onClickCapture={openBySecondClick}
      >
        <div className={styles.recentTitle}>
          <button
            type="button"
            className={styles.recentName}
            aria-expanded={isExpanded}
            data-design-name
            onClick={toggle}
            onKeyDown={moveToNeighbour}
          >
            <Chevron />
            <span>{tqcName}</span>
          </button>
          {isExpanded && (
            <>
              <IconButton
                size={28}
                position="top center"
                name="Pin design"
                color="blue.6"
                icon={Pin}
                onClick={() => {
                  // The button exists only while the entry is expanded, so toggling means
                  // collapsing it. A path left in expanded would show the design expanded again
                  // whenever it is back in the list.
                  toggle();
                  void request('pinToggled', fullPath);
                }}
              />
              <IconButton
                size={28}
                position="top center"
                name="Remove from recent designs"
                icon={X}
                onClick={() => {
                  // Collapses the entry before its removal is requested, for the same reason as
                  // with pinning.
                  toggle();
                  void request('recentDocumentRemoved', fullPath);
                }}
              />
            </>
          )}
        </div>
        {isExpanded && (
          <div className={styles.recentContent}>
            <DesignPicture pngUrl={pngUrl} open={open} />
            <DesignActions design={design} open={open} />
          </div>
        )}
      </div>
    </DesignPreview>
  );
};
