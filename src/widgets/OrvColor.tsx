/*
 * A colour picker, a code field and, if wanted, a CMYK field all feed `pick`, which shows the
 * colour at once and reports it now or after a pause. One form of the colour is shown and another
 * reported, with a conversion at each crossing. Both text fields share a hook that holds
 * unfinished typing apart from the colour, so a half-typed code never disturbs the picker.
 */
import { Button, ColorPicker, TextInput } from '@mantine/core';
import { type CSSProperties, type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { hexToCmykString, normalizeColor } from '../render/colorTexts';
import { toDisplayColor, toStoredColor } from './colorForms';
import styles from './OrvColor.module.css';

interface OrvColorProps {
  readonly color?: string;
  readonly onColorChange: (color: string) => void;
  readonly width?: number | string;
  /** Also takes the colour as a text, such as "C0 M100 Y100 K0". */
  readonly showCmyk?: boolean;
  readonly style?: CSSProperties;
}

const BLACK = '#000000';
/**
 * How long the colour must rest before it is reported.
 */
const REPORT_MS = 200;

/** Picks one colour. While the user drags, it is reported at each pause. */
export const OrvColor = ({ color = BLACK, onColorChange, width = 248, showCmyk, style }: OrvColorProps) => {
  const [shown, setShown] = useState(() => toDisplayColor(color));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  // A new colour from the owner replaces what is shown; if the owner's stays the same, the pick
  // remains.
  useEffect(() => setShown(toDisplayColor(color)), [color]);
  // Once the picker is gone, a waiting report is dropped.
  useEffect(() => () => clearTimeout(timer.current), []);

  const pick = (picked: string, delay = 0) => {
    const display = toDisplayColor(picked.toUpperCase());
    // Each pick cancels the waiting one. Picks at 0, 100 and 150 ms give a single report at 350
    // ms, with the last colour; ending the drag sooner reports at once, and not a second time.
    clearTimeout(timer.current);
    setShown(display);
    if (delay > 0) timer.current = setTimeout(() => onColorChange(toStoredColor(display)), delay);
    else onColorChange(toStoredColor(display));
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a menu around the picker stays open
    // biome-ignore lint/a11y/useKeyWithClickEvents: a menu around the picker stays open
    <div style={{ width: Number(width), ...style }} onClick={(event) => event.stopPropagation()}>
      <ColorPicker
        fullWidth
        value={shown}
        saturationLabel="Saturation"
        hueLabel="Hue"
        onChange={(picked) => pick(picked, REPORT_MS)}
        onChangeEnd={(picked) => pick(picked)}
      />
      <HexInput color={shown} onType={(typed) => pick(typed, REPORT_MS)} onApply={pick} />
      {showCmyk && <CmykInput key={color} color={shown} onApply={pick} />}
    </div>
  );
};

/** What is typed as a colour: Enter takes it, Escape gives it up. */
const useTypedColor = (read: (text: string) => string | null, onApply: (color: string) => void) => {
  // Null means nobody is typing and the field shows the colour; an empty string is a field the
  // user has cleared.
  const [typed, setTyped] = useState<string | null>(null);
  const [isRefused, setRefused] = useState(false);
  const type = (text: string | null) => {
    setTyped(text);
    setRefused(false);
  };
  const apply = () => {
    const text = typed?.trim();
    // Nothing typed, or only blanks, is neither applied nor an error.
    if (!text) return setRefused(false);
    const applied = read(text);
    // The refused text stays, marked as wrong, to be corrected.
    if (!applied) return setRefused(true);
    // Ends the typing first, so the blur that follows an Enter finds nothing to apply again.
    type(null);
    onApply(applied);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter') apply();
    if (event.key !== 'Escape' || typed === null) return;
    // While something is typed, Escape only discards it and is kept from a menu around the picker.
    // With nothing typed it passes through.
    event.stopPropagation();
    type(null);
  };
  return { typed, type, apply, field: { error: isRefused, onKeyDown } };
};

interface ColorInputProps {
  readonly color: string;
  readonly onApply: (color: string) => void;
}

/** Takes "#F80", "FF8800" and names such as "orange". */
const HexInput = ({ color, onType, onApply }: ColorInputProps & { onType: (color: string) => void }) => {
  // The text is tried as it stands first, for names, and then as a code that lacks its "#".
  const read = (text: string) => normalizeColor(text) ?? normalizeColor(`#${text}`);
  const { typed, type, apply, field } = useTypedColor(read, onApply);
  return (
    <TextInput
      {...field}
      aria-label="Color Code"
      className={styles.hex}
      value={typed ?? color}
      spellCheck={false}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onChange={({ currentTarget: { value } }) => {
        type(value);
        // Shorter ones may be the beginning of another.
        if (/^#?[0-9a-f]{6}$/i.test(value.trim())) onType(read(value.trim())!);
      }}
      onBlur={() => {
        apply();
        // Must come after `apply`, which reads the typed text. It also clears a refusal, so a
        // wrong text gives way to the colour.
        type(null);
      }}
    />
  );
};

/**
 * Read-only until a click copies the current text in for editing. Leaving the field applies
 * nothing; that takes Enter or the button, which appears once the text differs. Its key is the
 * owner's colour, so a change of that discards unfinished typing.
 */
const CmykInput = ({ color, onApply }: ColorInputProps) => {
  const { typed, type, apply, field } = useTypedColor(normalizeColor, onApply);
  const current = hexToCmykString(color);
  return (
    <div className={styles.cmyk}>
      <TextInput
        {...field}
        aria-label="CMYK"
        leftSection="CMYK"
        leftSectionWidth={50}
        readOnly={typed === null}
        value={typed ?? current}
        onClick={() => typed === null && type(current)}
        onChange={({ currentTarget }) => type(currentTarget.value)}
      />
      {typed !== null && typed !== current && <Button onClick={apply}>Apply</Button>}
    </div>
  );
};
