import { Tag } from 'lucide-react';
import type { ReactElement } from 'react';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { HomeDocumentEntry } from '../homeState';
import styles from './designs.module.css';

/** The label in small; a click opens the design, as its button does for the keyboard. */
export const DesignPicture = ({ pngUrl, open }: { pngUrl?: string; open: () => void }) => (
  <button type="button" className={styles.picture} tabIndex={-1} aria-hidden="true" onClick={open}>
    {pngUrl ? <img src={pngUrl} alt="" decoding="async" draggable={false} /> : <Tag size={20} />}
  </button>
);

interface DesignPreviewProps {
  readonly design: HomeDocumentEntry;
  readonly disabled?: boolean;
  /** The design's entry; the larger picture opens beside it. */
  readonly children: ReactElement<React.HTMLAttributes<HTMLElement>>;
}

export const DesignPreview = ({ design: { pngUrl }, disabled, children }: DesignPreviewProps) => (
  <OrvPopper
    flowing
    position="right center"
    disabled={disabled || !pngUrl}
    content={<img className={styles.preview} src={pngUrl} alt="" />}
  >
    {children}
  </OrvPopper>
);
