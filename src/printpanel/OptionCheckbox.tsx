import { useField } from '../widgets/form/FormScope';
import { checkOf } from './options';
import { renderCheckbox } from './renderCheckbox';

/** The checkbox of an option that is on or off. */
export const OptionCheckbox = ({ name }: { name: string }) => {
  const { label, help } = checkOf(name);
  return renderCheckbox(useField(name), { label, popoverContent: help });
};
