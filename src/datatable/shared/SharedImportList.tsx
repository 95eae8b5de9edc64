/*
 * Lists the shared files from the app state and lets the user add, refresh and delete them. Each
 * of these sends a request and runs through one helper that turns a failure into the alert's text.
 * The list itself is never changed here: it follows the sharedImports state. The entry form shows
 * on demand, or by itself when there are no files yet.
 */
import { ActionIcon, Alert, Group } from '@mantine/core';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { HOME_WINDOW_ID } from '../../messages/toWindow';
import { request } from '../../messages/window/messages';
import { useAppState } from '../../widgets/appStore';
import { AddSharedImport } from './AddSharedImport';
import { SharedImport, type SharedImportUses } from './SharedImport';
import styles from './shared.module.css';

interface SharedImportListProps extends SharedImportUses {
  /** Without the button that adds one. */
  readonly hideTitle?: boolean;
}

/** The files that were shared by a link, for every design to use. Home shows them only when there are some. */
export const SharedImportList = ({ hideTitle = false, ...uses }: SharedImportListProps) => {
  const sources = useAppState(({ sharedImports }) => sharedImports);
  const isHome = useAppState(({ ui }) => ui.windowName === HOME_WINDOW_ID);
  const [isAdding, setAdding] = useState(false);
  const [url, setUrl] = useState('');
  const [isBusy, setBusy] = useState(false);
  // The id of the file being refreshed, so that only its own button shows the loading state.
  const [refreshing, setRefreshing] = useState<string | null>(null);
  const [error, setError] = useState<string | null>(null);
  // Object.values makes a new array, so sorting in place leaves the app state untouched.
  const newestFirst = Object.values(sources).sort((a, b) => b.createdAt - a.createdAt);
  const isEmpty = newestFirst.length === 0;
  // Stands below the hooks because React needs them called in the same order on each render, also
  // when the list becomes empty.
  if (isEmpty && isHome) return null;

  // Waits for a request and tells whether it succeeded. A rejection doesn't reach the caller: the
  // console gets the failure text and the reason, the alert gets the message, reworded by
  // explained if that is given.
  const attempt = async (
    work: Promise<void>,
    failure: string,
    explained = (message: string) => message,
  ): Promise<boolean> => {
    try {
      await work;
      return true;
    } catch (reason) {
      console.error(failure, reason);
      setError(explained((reason as Error).message));
      return false;
    }
  };
  const add = async () => {
    const link = url.trim();
    // Enter in the field gets here even with a blank link or during a running add, when the button
    // is disabled.
    if (!link || isBusy) return;
    setBusy(true);
    setError(null);
    // The link is cleared only on success. After a failure it is still there when the form is
    // shown again.
    if (await attempt(request('createSharedSource', link), 'Failed to add shared data:', causeIn)) setUrl('');
    setBusy(false);
    // With no files the form stays in view all the same, because an empty list shows it too.
    setAdding(false);
  };
  const refresh = async (id: string) => {
    setRefreshing(id);
    await attempt(request('refreshSharedSource', id), 'Failed to refresh shared import:');
    setRefreshing(null);
  };
  const remove = (id: string) =>
    void attempt(request('deleteSharedSource', id), 'Failed to delete shared import:');

  return (
    <section className={styles.list}>
      <Group gap={8}>
        <h2>Shared Data</h2>
        {!isAdding && !hideTitle && !isEmpty && (
          <ActionIcon
            size={22}
            radius="xl"
            variant="filled"
            color="green"
            aria-label="Add Shared Data"
            onClick={() => {
              // An old failure would otherwise stand beside the fresh form.
              setError(null);
              setAdding(true);
            }}
          >
            <Plus strokeWidth={2} />
          </ActionIcon>
        )}
      </Group>
      {(isAdding || isEmpty) && (
        <AddSharedImport
          url={url}
          onChange={setUrl}
          isBusy={isBusy}
          onAdd={add}
          onCancel={
            isEmpty
              ? undefined
              : () => {
                  // Cancelling also drops the typed link, unlike a failed add, which keeps it.
                  setAdding(false);
                  setUrl('');
                }
          }
        />
      )}
      {error && (
        <Alert
          color="red"
          role="alert"
          withCloseButton
          closeButtonLabel="Dismiss"
          onClose={() => setError(null)}
        >
          {error}
        </Alert>
      )}
      {!isEmpty && (
        <ul className={styles.sources}>
          {newestFirst.map((source) => (
            <SharedImport
              key={source.id}
              source={source}
              isHome={isHome}
              isRefreshing={refreshing === source.id}
              onRefresh={() => refresh(source.id)}
              onDelete={() => remove(source.id)}
              {...uses}
            />
          ))}
        </ul>
      )}
    </section>
  );
};

/** What stands behind the last "Error:" says what is wrong with the link. */
const causeIn = (message: string): string => {
  // The greedy start runs to the last "Error:" that has text behind it, across line breaks thanks
  // to the s flag. "Error: Request failed: Error: No such file" gives "No such file". Without a
  // match the whole message is used.
  const [, cause = message] = /.*Error:\s(.+)/s.exec(message) ?? [];
  return cause.trim();
};
