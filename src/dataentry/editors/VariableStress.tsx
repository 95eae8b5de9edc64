/*
 * Edits the settings that make certain words of a text stand out: the terms, their style, how they
 * are matched and how much around a match is stressed. The component keeps no state: at each
 * render it derives the term count, the pressed mode and the help text from `config`, and its own
 * inputs hand edits to `change`. One table of modes feeds both the buttons and the help below
 * them, so the two stay in step.
 */
import { Button } from '@mantine/core';
import type { ReactNode } from 'react';
import {
  STRESS_ACCENT_SENSITIVE_KEY,
  STRESS_BOLD_KEY,
  STRESS_CASE_SENSITIVE_KEY,
  STRESS_CUSTOM_PREFIX_KEY,
  STRESS_CUSTOM_SUFFIX_KEY,
  STRESS_ITALIC_KEY,
  STRESS_MODE_ITEM,
  STRESS_MODE_KEY,
  STRESS_MODE_PARTIAL,
  STRESS_MODE_WORD,
  STRESS_TERMS_KEY,
  STRESS_UNDERLINE_KEY,
} from '../../model/variableKinds';
import { GrowingText } from '../../widgets/GrowingText';
import type { VariableEditorProps } from '../variableEditor';
import styles from './editors.module.css';
import { SettingCheck, SettingText } from './SettingFields';

/**
 * The order here is the order of the buttons. The first entry also supplies the name and help when
 * a stored mode isn't in the table, so the table must not become empty.
 */
const modes: readonly (readonly [mode: string, name: string, help: ReactNode])[] = [
  [
    STRESS_MODE_WORD,
    'Word',
    ' — Stresses the exact term only when it stands alone as a complete word (uses word boundaries). e.g. "milk" matches "milk" but not "milky".',
  ],
  [
    STRESS_MODE_PARTIAL,
    'Partial',
    ' — Stresses every occurrence of the term wherever it appears, including inside longer words.',
  ],
  [
    STRESS_MODE_ITEM,
    'Item',
    <>
      {' — Stresses the entire comma-separated segment that contains a matched term. e.g. "milk" in '}
      {'"flour, whole milk, sugar" → '}
      <b>whole milk</b> is stressed.
    </>,
  ],
];

/** Which words of a text stand out, and how. */
export const VariableStress = ({ config, change }: VariableEditorProps) => {
  // The terms are one string with line breaks, stored just as typed, blank lines included.
  const terms: string = config[STRESS_TERMS_KEY] ?? '';
  // Lines of mere whitespace don't count, repeated terms do: "milk\n \nmilk" shows (2).
  const count = terms.split('\n').filter((line) => line.trim() !== '').length;
  // A config without a mode is shown as word mode. Nothing is stored for it until a button is
  // clicked.
  const mode = config[STRESS_MODE_KEY] ?? STRESS_MODE_WORD;
  // The buttons compare with `mode` itself, so for a mode that isn't in the table the help falls
  // back to the first entry while no button is pressed.
  const [, name, help] = modes.find(([key]) => key === mode) ?? modes[0]!;
  return (
    <div className={styles.column}>
      <GrowingText
        label={`Terms to Stress ${count > 0 ? `(${count})` : ''}`}
        placeholder="One Per Line"
        minRows={5}
        maxRows={8}
        value={terms}
        onChange={({ currentTarget }) => change(STRESS_TERMS_KEY, currentTarget.value)}
      />
      <div className="section-heading">Style</div>
      <div className={styles.line}>
        <SettingCheck name={STRESS_BOLD_KEY} label="Bold" missing />
        <SettingCheck name={STRESS_ITALIC_KEY} label="Italic" />
        <SettingCheck name={STRESS_UNDERLINE_KEY} label="Underline" />
      </div>
      <div className={styles.line}>
        <SettingText name={STRESS_CUSTOM_PREFIX_KEY} label="Prefix" placeholder="e.g. *" />
        <SettingText name={STRESS_CUSTOM_SUFFIX_KEY} label="Suffix" placeholder="e.g. *" />
      </div>
      <div className="section-heading">Match</div>
      <div className={styles.line}>
        <SettingCheck name={STRESS_CASE_SENSITIVE_KEY} label="Case Sensitive" />
        <SettingCheck name={STRESS_ACCENT_SENSITIVE_KEY} label="Accent Sensitive" />
      </div>
      <div className="section-heading">Mode</div>
      <Button.Group>
        {modes.map(([key, title]) => (
          <Button
            key={key}
            fullWidth
            variant={key === mode ? 'filled' : 'default'}
            aria-pressed={key === mode}
            onClick={() => change(STRESS_MODE_KEY, key)}
          >
            {title}
          </Button>
        ))}
      </Button.Group>
      <p className="help-text">
        <b>{name}</b>
        {help}
      </p>
    </div>
  );
};
