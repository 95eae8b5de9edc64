/*
 * Assembles the text panel from its forms, with a note on how width and height come about.
 */
import { FillAndStrokeForm } from '../colors/FillAndStrokeForm';
import { type ObjectFormProps, type ObjectPanel, textWhileClosed } from '../objectPanel';
import { StyleForm } from './StyleForm';
import { TextForm } from './TextForm';
import { TextSpacingForm } from './TextSpacingForm';

/**
 * Defined once at module level, so React sees the same component on each render and keeps its
 * state.
 */
const TextColors = (props: ObjectFormProps) => <FillAndStrokeForm {...props} isText />;

export const textPanel: ObjectPanel = {
  summary: textWhileClosed,
  sizes: {
    width: 'Text width is set by wrapping. Drag a text object corner to resize.',
    height: 'Text height is determined by font size and line count.',
  },
  forms: [TextForm, StyleForm, TextSpacingForm, TextColors],
};
