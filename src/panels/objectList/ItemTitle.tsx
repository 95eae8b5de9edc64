import { UnstyledButton } from '@mantine/core';
import { requestDeselect, requestSelect } from '../../actions/objects/selection';
import { objectKinds } from '../../model/objectKinds';
import type { CanvasObjectRecord } from '../../model/records';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { panelOf } from '../objectForms';
import styles from './objectList.module.css';

/** Names an object and says what it holds; a click selects it. */
export const ItemTitle = ({ object }: { object: CanvasObjectRecord }) => {
  const { dispatch } = useAppStore();
  const label = useAppState(({ labelConfig }) => labelConfig);
  const { title, summary } = panelOf(object.type);
  const text = summary?.(object, label);
  return (
    <UnstyledButton
      className={styles.title}
      aria-expanded={object.selected}
      onClick={() => dispatch(object.selected ? requestDeselect() : requestSelect(object.id))}
    >
      <span className={styles.badge}>{title?.(object.config) ?? kindTitle(object.type)}</span>
      {text && (
        <span className={styles.summary} data-lines={text.includes('\n') || undefined}>
          {text}
        </span>
      )}
    </UnstyledButton>
  );
};

const kindTitle = (type: string): string => objectKinds[type]?.title ?? `Unknown element type ${type}`;
