/*
 * Shows a controlled field for a link with buttons to add, cancel and read more. The text and the
 * busy state belong to the parent, and each edit goes back through onChange.
 */
import { Button, Group, TextInput } from '@mantine/core';
import { SHARED_DATA_HELP } from '../../lib/links';
import styles from './shared.module.css';

interface AddSharedImportProps {
  /**
   * Passed to the field untrimmed; only the Add button's check ignores surrounding spaces.
   */
  readonly url: string;
  readonly onChange: (url: string) => void;
  readonly isBusy: boolean;
  /**
   * Enter calls this even when the text is blank or an add is running, since only the button is
   * disabled then. The handler has to check both itself.
   */
  readonly onAdd: () => void;
  /** Absent where there is nothing else to see. */
  readonly onCancel?: () => void;
}

/** Takes the link under which a file is shared. */
export const AddSharedImport = ({ url, onChange, isBusy, onAdd, onCancel }: AddSharedImportProps) => (
  <div className={styles.entry}>
    <b>Enter URL</b>
    <TextInput
      autoFocus
      data-autofocus
      aria-label="URL"
      placeholder="https://..."
      spellCheck={false}
      value={url}
      onChange={({ currentTarget }) => onChange(currentTarget.value)}
      onKeyDown={({ key }) => key === 'Enter' && onAdd()}
    />
    <Group gap={8}>
      <Button color="green" disabled={!url.trim()} loading={isBusy} onClick={onAdd}>
        Add
      </Button>
      {onCancel && (
        <Button variant="default" disabled={isBusy} onClick={onCancel}>
          Cancel
        </Button>
      )}
      <Button component="a" variant="subtle" className={styles.help} href={SHARED_DATA_HELP}>
        Learn More
      </Button>
    </Group>
  </div>
);
