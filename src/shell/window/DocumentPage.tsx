/*
 * Lays out a design window and covers it while the store reports loading. The editor stays mounted
 * beneath the cover, so loading does not reset its local state.
 */
import { Loader } from '@mantine/core';
import { useEffect, useState } from 'react';
import { TableDialogs } from '../../datatable/TableDialogs';
import { LabelPane } from '../../editor/desk/LabelPane';
import { Agreements } from '../../home/agreement/Agreements';
import { isLoading } from '../../model/busy';
import { JobDisplay } from '../../printpanel/progress/JobDisplay';
import { loadVariableLibraries } from '../../variables/libraries';
import { useAppState } from '../../widgets/appStore';
import styles from './DocumentPage.module.css';
import { SplitView } from './SplitView';
import { DesignPage } from './sidebar/DesignPage';

/** A design window: the label on its desk, and the sidebar beside it. */
export const DocumentPage = () => {
  const loading = useAppState(isLoading);
  // True only until loading is first over; later loads show the cover without data-opening.
  const [isOpening, setOpening] = useState(true);
  useEffect(() => {
    // The effect runs again after each load, so the mark and the library call repeat; the latter
    // waits until the browser is idle.
    if (loading) return;
    setOpening(false);
    performance.mark('design ready');
    requestIdleCallback(() => void loadVariableLibraries());
  }, [loading]);
  return (
    <div id="app" className={styles.page}>
      <SplitView main={<LabelPane />} side={<DesignPage />} />
      <TableDialogs />
      <JobDisplay />
      <Agreements />
      {loading && (
        <div className={styles.cover} data-opening={isOpening || undefined} role="status">
          <Loader size="lg" />
          <span>Loading...</span>
        </div>
      )}
    </div>
  );
};
