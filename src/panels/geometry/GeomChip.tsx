import { type KeyboardEvent, useRef, useState } from 'react';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './geometry.module.css';

interface GeomChipProps {
  readonly value: string;
  readonly label: string;
  readonly name: string;
  readonly isEditable?: boolean;
  /** Why it can't be changed here. */
  readonly tooltip?: string;
  readonly onFocusStart?: () => void;
  /** Each typed text. */
  readonly onPreview?: (text: string) => void;
  /** The text with which the field is left, when the user has typed. */
  readonly onCommit?: (text: string) => void;
  /** Takes back what was typed or stepped since the field was entered. */
  readonly onCancel?: () => void;
  readonly onBump?: (direction: 1 | -1, isLarge: boolean) => void;
}

/** A small field for one number. Arrow keys change it, Escape takes everything back. */
export const GeomChip = (props: GeomChipProps) => {
  const { value, label, name, isEditable = true, tooltip } = props;
  // While nothing is typed, the field shows what the object does.
  const [typed, setTyped] = useState<string | null>(null);
  const isChanged = useRef(false);
  const isCancelled = useRef(false);

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    const { key, shiftKey, altKey, ctrlKey, metaKey, currentTarget } = event;
    if (key === 'Enter') currentTarget.blur();
    if (key === 'Escape') {
      event.stopPropagation();
      isCancelled.current = true;
      currentTarget.blur();
    }
    if (key !== 'ArrowUp' && key !== 'ArrowDown') return;
    event.preventDefault();
    setTyped(null);
    isChanged.current = true;
    props.onBump?.(key === 'ArrowUp' ? 1 : -1, shiftKey || altKey || ctrlKey || metaKey);
  };
  const leave = () => {
    if (isCancelled.current && isChanged.current) props.onCancel?.();
    if (!isCancelled.current && typed !== null) props.onCommit?.(typed);
    isCancelled.current = false;
    isChanged.current = false;
    setTyped(null);
  };
  const chip = (
    <label className={styles.chip} data-fixed={!isEditable || undefined}>
      <input
        aria-label={name}
        inputMode="decimal"
        readOnly={!isEditable}
        value={typed ?? value}
        {...(isEditable && {
          // At once, and not by the browser, which would put the cursor there after it: the next digit replaces the text.
          onMouseDown: (event) => {
            if (document.activeElement === event.currentTarget || event.button > 0) return;
            event.preventDefault();
            event.currentTarget.focus();
          },
          onFocus: ({ currentTarget }) => {
            props.onFocusStart?.();
            currentTarget.select();
          },
          onChange: ({ currentTarget }) => {
            setTyped(currentTarget.value);
            isChanged.current = true;
            props.onPreview?.(currentTarget.value);
          },
          onKeyDown,
          onBlur: leave,
        })}
      />
      {label}
    </label>
  );
  if (!tooltip) return chip;
  return <OrvPopper content={tooltip}>{chip}</OrvPopper>;
};
