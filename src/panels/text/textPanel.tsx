import { FillAndStrokeForm } from '../colors/FillAndStrokeForm';
import { type ObjectFormProps, type ObjectPanel, textWhileClosed } from '../objectPanel';
import { StyleForm } from './StyleForm';
import { TextForm } from './TextForm';
import { TextSpacingForm } from './TextSpacingForm';

const TextColors = (props: ObjectFormProps) => <FillAndStrokeForm {...props} isText />;

export const textPanel: ObjectPanel = {
  summary: textWhileClosed,
  forms: [TextForm, StyleForm, TextSpacingForm, TextColors],
};
