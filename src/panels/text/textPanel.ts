/*
 * Defines a text panel with TextForm as its only form.
 */
import { type ObjectPanel, textWhileClosed } from '../objectPanel';
import { TextForm } from './TextForm';

export const textPanel: ObjectPanel = { summary: textWhileClosed, forms: [TextForm] };
