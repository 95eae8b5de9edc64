import { useAppState } from '../../widgets/appStore';
import { CanvasItem } from './CanvasItem';
import styles from './objectList.module.css';

/** The objects on the label, the topmost first. Those that are selected show what can be set for them. */
export const CanvasObjectList = () => {
  const objects = useAppState(({ canvasRecord }) => canvasRecord.present.objects);
  if (objects.length === 0) return null;
  return (
    <ul className={styles.list} aria-label="Objects">
      {objects.toReversed().map((object) => (
        <CanvasItem key={object.id} object={object} />
      ))}
    </ul>
  );
};
