import { Group, Slider as Track, UnstyledButton } from '@mantine/core';
import { ChevronLeft, ChevronRight, RotateCcw } from 'lucide-react';
import { type CSSProperties, type KeyboardEvent, type ReactNode, useEffect, useRef, useState } from 'react';
import { leadingNumber } from '../lib/numbers';
import { useField, useForm } from './form/FormScope';
import styles from './Slider.module.css';
import { clamp, computeChipText, resolveValue, snap, stepped } from './sliderValues';
import { useThrottled } from './useThrottled';

export interface SliderProps {
  /** A number or a numeric text. */
  readonly value: unknown;
  /** Shown while there is no value. */
  readonly defaultValue?: number;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly onChange: (value: number) => void;
  readonly description?: string;
  readonly formatDisplayValue?: (value: number) => string;
  /** The number shown while it is typed, such as a percentage; `parseEditValue` turns it back. */
  readonly formatEditValue?: (value: number) => number | string;
  readonly parseEditValue?: (text: string) => number;
  /** Offers to go back to this value. */
  readonly resetValue?: number;
  readonly showSteppers?: boolean;
  /** Texts of two buttons under the track, in place of the chevrons. */
  readonly stepperDownText?: string;
  readonly stepperUpText?: string;
  readonly stepperStep?: number;
  /** What is dragged is also stored on the way, so that the label shows it. */
  readonly isFollowed?: boolean;
  /** Stand at the ends of the track. */
  readonly before?: ReactNode;
  readonly after?: ReactNode;
  readonly className?: string;
  readonly style?: CSSProperties;
}

const THROTTLE_MS = 100;
/** Leaves the pause after which a form stores what has changed. */
const FOLLOWED_THROTTLE_MS = 150;

/** Chooses a number by dragging, by steps or by typing. It shows what its owner holds and reports what is wanted. */
export const Slider = (props: SliderProps) => {
  const { value, defaultValue, min, max, step, onChange, description, resetValue } = props;
  const { formatDisplayValue, formatEditValue, parseEditValue } = props;
  const { stepperDownText, stepperUpText, stepperStep = step } = props;
  const [dragged, setDragged] = useState<number | null>(null);
  const [editingText, setEditingText] = useState<string | null>(null);
  const sliderChanged = useThrottled(onChange, props.isFollowed ? FOLLOWED_THROTTLE_MS : THROTTLE_MS);
  const shown = dragged ?? resolveValue(value, defaultValue);
  const chipText = formatDisplayValue?.(shown) ?? computeChipText(shown, step);
  const toEditText = (number: number) => String(formatEditValue?.(number) ?? number);

  /** The value that the text of the entry box stands for; NaN when it begins with no number. */
  const typedValue = (text: string): number => {
    const number = leadingNumber(text);
    return Number.isNaN(number) ? number : snap(parseEditValue?.(String(number)) ?? number, step);
  };
  const commitEditing = () => {
    const typed = typedValue(editingText ?? '');
    if (!Number.isNaN(typed)) onChange(clamp(typed, props));
    setEditingText(null);
  };
  const handleInputKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter') commitEditing();
    if (event.key === 'Escape') {
      event.stopPropagation();
      setEditingText(null);
    }
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
    event.preventDefault();
    const typed = typedValue(editingText ?? '');
    if (Number.isNaN(typed)) return;
    const next = clamp(stepped(typed, event.key === 'ArrowUp' ? 1 : -1, step), props);
    setEditingText(toEditText(next));
    onChange(next);
  };
  const moveStep = (direction: 1 | -1) => onChange(clamp(stepped(shown, direction, stepperStep), props));

  const valueChip =
    editingText === null ? (
      <UnstyledButton
        className={styles.chip}
        title="Click to type a value"
        onClick={() => setEditingText(toEditText(shown))}
      >
        {chipText}
      </UnstyledButton>
    ) : (
      <EntryBox
        text={editingText}
        label={description}
        onType={setEditingText}
        onKeyDown={handleInputKeyDown}
        onLeave={commitEditing}
      />
    );
  const hasTexts = stepperDownText !== undefined || stepperUpText !== undefined;
  const hasChevrons = !hasTexts && props.showSteppers !== false;
  const chevron = (direction: 1 | -1, name: string) => {
    const Icon = direction > 0 ? ChevronRight : ChevronLeft;
    return (
      <UnstyledButton
        className={styles.chevron}
        aria-label={name}
        // Keeps the entry box from storing its text: the click only closes it.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => (editingText === null ? moveStep(direction) : setEditingText(null))}
      >
        <Icon />
      </UnstyledButton>
    );
  };
  const textButton = (direction: 1 | -1, text: string | undefined): ReactNode =>
    text !== undefined && (
      <UnstyledButton className={styles.textButton} onClick={() => moveStep(direction)}>
        {text}
      </UnstyledButton>
    );

  return (
    <div className={props.className} style={props.style}>
      {description !== undefined && (
        <Group gap={4}>
          <span className={styles.description}>{description}</span>
          {valueChip}
          {resetValue !== undefined && shown !== resetValue && editingText === null && (
            <UnstyledButton
              className={styles.chevron}
              title="Reset to default"
              onClick={() => onChange(resetValue)}
            >
              <RotateCcw size={14} />
            </UnstyledButton>
          )}
        </Group>
      )}
      <div className={styles.track}>
        {props.before}
        {hasChevrons && chevron(-1, 'Less')}
        <Track
          className={styles.bar}
          value={shown}
          min={min}
          max={max}
          step={step}
          thumbLabel={description ?? 'Value'}
          onChange={(moved) => {
            setDragged(moved);
            sliderChanged.report(moved);
          }}
          onChangeEnd={() => {
            sliderChanged.finish();
            setDragged(null);
          }}
        />
        {description === undefined && valueChip}
        {hasChevrons && chevron(1, 'More')}
        {props.after}
      </div>
      {hasTexts && (
        <Group gap={0} justify="space-between">
          {textButton(-1, stepperDownText)}
          {textButton(1, stepperUpText)}
        </Group>
      )}
    </div>
  );
};

interface EntryBoxProps {
  readonly text: string;
  readonly label?: string;
  readonly onType: (text: string) => void;
  readonly onKeyDown: (event: KeyboardEvent) => void;
  readonly onLeave: () => void;
}

const EntryBox = ({ text, label = 'Value', onType, onKeyDown, onLeave }: EntryBoxProps) => {
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => input.current!.select(), []);
  return (
    <input
      ref={input}
      className={styles.entry}
      inputMode="decimal"
      aria-label={label}
      value={text}
      onChange={({ currentTarget }) => onType(currentTarget.value)}
      onKeyDown={onKeyDown}
      onBlur={onLeave}
    />
  );
};

type FieldSliderProps = Omit<SliderProps, 'value' | 'onChange' | 'defaultValue' | 'isFollowed'> & {
  /** The field of the form around it. */
  readonly name: string;
  /** Shown while the field is empty. */
  readonly default?: number;
};

/** A slider for a field of a form. */
export const FieldSlider = ({ name, default: defaultValue, ...slider }: FieldSliderProps) => {
  const { value, change } = useField(name);
  const { isFollowed } = useForm();
  return (
    <Slider {...slider} value={value} defaultValue={defaultValue} isFollowed={isFollowed} onChange={change} />
  );
};
