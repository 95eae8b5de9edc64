import type { VariableRecord } from '../model/records';

/** The name without the sign that marks system counters. */
export const labelOf = ({ name }: Pick<VariableRecord, 'name'>): string => name.replace('$', '');

/** What fills a variable, or at least uses it: its colour everywhere. */
export const sourceOf = ({ dataBacked, inUse }: VariableRecord): 'data' | 'design' | undefined => {
  if (dataBacked) return 'data';
  return inUse ? 'design' : undefined;
};
