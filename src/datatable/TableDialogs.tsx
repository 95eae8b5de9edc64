/*
 * Mounts each of two lazily loaded dialogs when its flag in the `dataImport` state first turns
 * true, and keeps it mounted from then on, so that the dialog's own state outlives its closing.
 */
import { type ComponentType, lazy, Suspense, useState } from 'react';
import { useAppState } from '../widgets/appStore';
import { Contained } from '../widgets/Contained';

// A design opens without them.
const ImportEditor = lazy(() => import('./table/ImportEditor'));
const ImportSelector = lazy(() => import('./rows/ImportSelector'));

/** The dialogs that show the design's rows in a table. */
export const TableDialogs = () => (
  <>
    <FromFirstUse of={ImportEditor} isUsed={useAppState(({ dataImport }) => dataImport.editing)} />
    <FromFirstUse of={ImportSelector} isUsed={useAppState(({ dataImport }) => dataImport.selecting)} />
  </>
);

const FromFirstUse = ({ of: Dialog, isUsed }: { of: ComponentType; isUsed: boolean }) => {
  const [wasUsed, setWasUsed] = useState(isUsed);
  // Set while rendering, so React renders again at once with the dialog and never commits the null
  // in between.
  if (isUsed && !wasUsed) setWasUsed(true);
  if (!wasUsed) return null;
  return (
    <Contained>
      <Suspense>
        <Dialog />
      </Suspense>
    </Contained>
  );
};
