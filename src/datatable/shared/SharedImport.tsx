/*
 * Renders one shared file as a list item with its name, provider and buttons. Which buttons appear
 * depends on the callbacks the window passes in and on whether it is Home. Refreshing and deleting
 * are left to the parent through callbacks, while opening the original link and showing Home are
 * sent as requests from here.
 */
import { ActionIcon, Button } from '@mantine/core';
import { ExternalLink, Grid3x3, House, RefreshCw, Settings, StickyNote, Table2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { shortStringForDataSourceRecord } from '../../import/dataSource';
import { getProviderDisplayName } from '../../import/sharedLink';
import { request } from '../../messages/window/messages';
import type { DataSourceRecord } from '../../model/records';
import { IconButton } from '../../widgets/IconButton';
import { OrvPopper } from '../../widgets/OrvPopper';
import { RelativeDateDisplay } from '../source/RelativeDateDisplay';
import styles from './shared.module.css';

/** What else a window does with shared files. */
export interface SharedImportUses {
  /** The design's own source. */
  readonly selectedId?: string;
  /** Takes a file's rows into the design. */
  readonly use?: (id: string) => void;
  /**
   * Its button appears whenever this callback is given, with or without a description.
   */
  readonly newLabel?: (options: { readonly sharedImportId: string }) => void;
  readonly newLabelDescription?: ReactNode;
  /**
   * Unlike the label button, this one also needs newPageDescription; with the callback alone no
   * button is shown.
   */
  readonly newPage?: (options: { readonly sharedImportId: string }) => void;
  readonly newPageDescription?: ReactNode;
}

interface SharedImportProps extends SharedImportUses {
  readonly source: DataSourceRecord;
  readonly isHome: boolean;
  /**
   * Concerns this file alone: the list compares the id being refreshed with each source's id.
   */
  readonly isRefreshing: boolean;
  readonly onRefresh: () => void;
  /**
   * Reachable only on Home; elsewhere the same place holds a button that leads there.
   */
  readonly onDelete: () => void;
}

/** One shared file, with what can be done with it in this window. */
export const SharedImport = (props: SharedImportProps) => {
  const { source, isHome, isRefreshing, onRefresh, onDelete, selectedId, use, newLabel, newPage } = props;
  const { id, sharedConfig, updatedAt } = source;
  const { provider, tenantName, originalUrl } = sharedConfig;
  // The file already in use keeps its button, disabled and reading "In Use". Without a selectedId
  // no file matches, so each one can be chosen.
  const isInUse = id === selectedId;
  return (
    <li className={styles.source}>
      <Table2 size={20} />
      <div className={styles.names}>
        <SourceName name={shortStringForDataSourceRecord(source)} isCut={!isHome} />
        <span>{getProviderDisplayName(provider, tenantName)}</span>
      </div>
      <HomeButton isHome={isHome} onDelete={onDelete} />
      {originalUrl && (
        <IconButton
          {...look}
          icon={ExternalLink}
          name="Open original link in browser"
          color="amber"
          onClick={() => request('openLink', originalUrl)}
        />
      )}
      <IconButton
        {...look}
        icon={RefreshCw}
        name="Refresh"
        help={<RelativeDateDisplay importDate={updatedAt} verbPrefix="Reloaded" />}
        color="green"
        loading={isRefreshing}
        onClick={onRefresh}
      />
      {newPage && props.newPageDescription && (
        <IconButton
          {...look}
          icon={Grid3x3}
          name="New Page With Data"
          help={props.newPageDescription}
          onClick={() => newPage({ sharedImportId: id })}
        />
      )}
      {newLabel && (
        <IconButton
          {...look}
          icon={StickyNote}
          name="New Label With Data"
          help={props.newLabelDescription}
          onClick={() => newLabel({ sharedImportId: id })}
        />
      )}
      {use && (
        <Button size="xs" disabled={isInUse} onClick={() => use(id)}>
          {isInUse ? 'In Use' : 'Use'}
        </Button>
      )}
    </li>
  );
};

/**
 * Counts the three dots as well. It applies outside Home only, where names are cut.
 */
const LONGEST_NAME = 25;

const SourceName = ({ name, isCut }: { name: string; isCut: boolean }) => {
  // A name of exactly 25 characters still fits and needs no popper.
  if (!isCut || name.length <= LONGEST_NAME) return <b>{name}</b>;
  // A name of 30 characters keeps its first 22 and gets three dots, 25 in all. The popper shows
  // the full name.
  return (
    <OrvPopper instantShow position="top left" content={name}>
      <b>{`${name.slice(0, LONGEST_NAME - 3)}...`}</b>
    </OrvPopper>
  );
};

/**
 * Spread first into each icon button, so that a color given after it replaces the blue.
 */
const look = { size: 26, variant: 'light', color: 'blue', iconSize: 15 } as const;

/** Shared files are deleted on Home, where no design is in the way. */
const HomeButton = ({ isHome, onDelete }: { isHome: boolean; onDelete: () => void }) => {
  // Outside Home onDelete is not used at all.
  if (!isHome)
    return (
      <IconButton
        {...look}
        icon={House}
        name="Show Home"
        color="gray"
        radius="xl"
        onClick={() => request('showHome')}
      />
    );
  // Deleting takes two clicks: the gear opens the popper, and the red button in it calls onDelete
  // at once, with no further question here.
  return (
    <OrvPopper
      on="click"
      position="bottom center"
      content={
        <Button color="red" onClick={onDelete}>
          Delete
        </Button>
      }
    >
      <ActionIcon size={26} variant="light" color="gray" radius="xl" aria-label="Options">
        <Settings size={15} />
      </ActionIcon>
    </OrvPopper>
  );
};
