import type { VariableRecord } from '../model/records';

/** The name without the sign that marks system counters. */
export const labelOf = ({ name }: Pick<VariableRecord, 'name'>): string => name.replace('$', '');
