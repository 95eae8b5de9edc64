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
const REPORT_MS = 200;

/** Picks one colour. While the user drags, it is reported at each pause. */
export const OrvColor = ({ color = BLACK, onColorChange, width = 248, showCmyk, style }: OrvColorProps) => {
  const [shown, setShown] = useState(() => toDisplayColor(color));
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => setShown(toDisplayColor(color)), [color]);
  useEffect(() => () => clearTimeout(timer.current), []);

  const pick = (picked: string, delay = 0) => {
    const display = toDisplayColor(picked.toUpperCase());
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

interface HexInputProps {
  readonly color: string;
  readonly onType: (color: string) => void;
  readonly onApply: (color: string) => void;
}

/** Takes "#F80", "FF8800" and names such as "orange". */
const HexInput = ({ color, onType, onApply }: HexInputProps) => {
  const [typed, setTyped] = useState<string | null>(null);
  const [isRefused, setRefused] = useState(false);
  const read = (text: string) => normalizeColor(text) ?? normalizeColor(`#${text.trim()}`);
  const type = (text: string | null) => {
    setTyped(text);
    setRefused(false);
    // Shorter ones may be the beginning of another.
    if (text && /^#?[0-9a-f]{6}$/i.test(text.trim())) onType(read(text)!);
  };
  const apply = (): boolean => {
    const applied = typed === null ? null : read(typed);
    if (!applied) return false;
    setTyped(null);
    onApply(applied);
    return true;
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && typed !== null) setRefused(!apply());
    if (event.key !== 'Escape' || typed === null) return;
    event.stopPropagation();
    type(null);
  };
  return (
    <TextInput
      aria-label="Color Code"
      className={styles.hex}
      value={typed ?? color}
      error={isRefused}
      spellCheck={false}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onChange={({ currentTarget }) => type(currentTarget.value)}
      onKeyDown={onKeyDown}
      onBlur={() => apply() || type(null)}
    />
  );
};

interface CmykInputProps {
  readonly color: string;
  readonly onApply: (color: string) => void;
}

const CmykInput = ({ color, onApply }: CmykInputProps) => {
  const [typed, setTyped] = useState<string | null>(null);
  const [isRefused, setRefused] = useState(false);
  const current = hexToCmykString(color);

  const type = (text: string | null) => {
    setTyped(text);
    setRefused(false);
  };
  const apply = () => {
    const text = typed?.trim();
    if (!text) return setRefused(false);
    const applied = normalizeColor(text);
    if (!applied) return setRefused(true);
    type(null);
    onApply(applied);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Enter') apply();
    if (event.key !== 'Escape' || typed === null) return;
    event.stopPropagation();
    type(null);
  };

  return (
    <div className={styles.cmyk}>
      <TextInput
        aria-label="CMYK"
        leftSection="CMYK"
        leftSectionWidth={50}
        readOnly={typed === null}
        value={typed ?? current}
        error={isRefused}
        onClick={() => typed === null && type(current)}
        onChange={({ currentTarget }) => type(currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      {typed !== null && typed !== current && <Button onClick={apply}>Apply</Button>}
    </div>
  );
};
