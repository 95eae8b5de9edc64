/*
 * Describes the ways a text can run as plain data: how each is recognised and what choosing it
 * writes. No kind is stored by name, so it is inferred from the flags in the settings.
 */
import type { Values } from '../../lib/values';

export interface TextKind {
  readonly name: string;
  readonly help: string;
  /**
   * Has to hold for the settings that this kind writes, and for those of no other kind, or the
   * menu would mark two.
   */
  readonly isActive: (config: Values) => boolean;
  /** In the order in which they are written. */
  readonly settings: Values;
}

/**
 * Only true itself counts, so a text with none of these settings is Manual.
 */
const isOn = (setting: unknown): boolean => setting === true;

/** The ways in which a text finds its lines. */
export const textKinds: readonly TextKind[] = [
  {
    name: 'Manual',
    help: 'Plain text with no automatic word wrap. Use for basic text.',
    isActive: ({ multiline, curved }) => !isOn(multiline) && !isOn(curved),
    settings: { curved: false, splitByGrapheme: false, autoFit: false, multiline: false },
  },
  {
    name: 'Word-Wrap',
    help: 'Wrap text to the specified width. Break lines on words.',
    isActive: ({ multiline, splitByGrapheme, autoFit }) =>
      isOn(multiline) && !isOn(splitByGrapheme) && !isOn(autoFit),
    settings: { curved: false, splitByGrapheme: false, autoFit: false, multiline: true },
  },
  {
    name: 'Character-Wrap',
    help: 'Wrap text to the specified width. Break lines on characters. Useful for character-based writing systems.',
    isActive: ({ multiline, splitByGrapheme }) => isOn(multiline) && isOn(splitByGrapheme),
    settings: { curved: false, splitByGrapheme: true, autoFit: false, multiline: true },
  },
  {
    name: 'Auto-Fit',
    help: 'Automatically shrink the text to fit the specified width.',
    isActive: ({ multiline, autoFit }) => isOn(multiline) && isOn(autoFit),
    settings: { curved: false, splitByGrapheme: false, autoFit: true, multiline: true },
  },
  {
    name: 'Circle',
    help: 'Curve text along an arc of a circle. Use the anchor point to adjust the arc position.',
    // Circle also moves the origin to the bottom center and centers the lines before curved goes
    // on. The other kinds don't write these three, so leaving Circle keeps them.
    isActive: ({ curved }) => isOn(curved),
    settings: {
      splitByGrapheme: false,
      autoFit: false,
      multiline: false,
      originX: 'center',
      originY: 'bottom',
      textAlign: 'center',
      curved: true,
    },
  },
];
