import { lazy, Suspense, useState } from 'react';
import { useAppState } from '../widgets/appStore';

// A design opens without them.
const ImportEditor = lazy(() => import('./table/ImportEditor'));

/** The dialogs that show the design's rows in a table. */
export const TableDialogs = () => {
  const isEditing = useAppState(({ dataImport }) => dataImport.editing);
  const [wasEditing, setWasEditing] = useState(false);
  if (isEditing && !wasEditing) setWasEditing(true);
  return <Suspense>{wasEditing && <ImportEditor />}</Suspense>;
};
