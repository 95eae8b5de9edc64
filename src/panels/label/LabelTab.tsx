/*
 * Puts the sections for the label's settings under one FormScope, so that their fields share
 * labelForm. A locked design or a running load takes the place of the whole form, which leaves no
 * field to change in the meantime.
 */
import { Loader, SimpleGrid } from '@mantine/core';
import { Lock } from 'lucide-react';
import { isLoading } from '../../model/busy';
import { useAppState } from '../../widgets/appStore';
import { CheckboxField } from '../../widgets/CheckboxField';
import { FormScope } from '../../widgets/form/FormScope';
import { LabelOrientation } from './LabelOrientation';
import { LabelOutline } from './LabelOutline';
import { LabelSize } from './LabelSize';
import { LabelStyle } from './LabelStyle';
import styles from './label.module.css';
import { labelForm } from './labelForm';
import { outlineOf } from './outline';

/** The Label tab: size, direction, colours and outline of the label itself. */
export const LabelTab = () => {
  const isLocked = useAppState(({ canvasRecord }) => canvasRecord.present.lockMovement);
  const loading = useAppState(isLoading);
  // A custom outline disables Show Grid below, but leaves Snap to Grid usable.
  const { isCustom } = outlineOf(useAppState(({ labelConfig }) => labelConfig));
  // The early returns stand after all the hooks, because React needs the same hooks in the same
  // order on every render. The lock is tested first, so its notice shows even during a load.
  if (isLocked)
    return (
      <div className={styles.locked}>
        <Lock size={32} color="var(--red)" aria-hidden />
        <h3>Design Locked</h3>
      </div>
    );
  if (loading) return <Loader size="lg" className={styles.loader} />;
  return (
    <FormScope form={labelForm}>
      <div className={styles.tab}>
        <LabelSize />
        <LabelOrientation />
        <LabelStyle />
        <LabelOutline />
        <div className="section-heading">ASSIST</div>
        <CheckboxField name="rulerEnabled" label="Ruler" />
        <SimpleGrid cols={2} spacing={0}>
          <CheckboxField name="showGrid" label="Show Grid" disabled={isCustom} />
          <CheckboxField name="snapToGrid" label="Snap to Grid" on={-1} off={0} />
        </SimpleGrid>
      </div>
    </FormScope>
  );
};
