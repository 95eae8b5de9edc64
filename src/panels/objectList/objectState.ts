import type { CanvasObjectRecord } from '../../model/records';

export type ObjectState = 'error' | 'conditional' | 'hidden' | 'chosen' | 'plain';

/** What the colour of an object's entry tells. The first that holds wins. */
export const stateOf = ({ config, hideOnPrint, selected, highlighted }: CanvasObjectRecord): ObjectState => {
  if (config.error) return 'error';
  if (config.hideOnPrintKey) return 'conditional';
  if (hideOnPrint) return 'hidden';
  return selected || highlighted ? 'chosen' : 'plain';
};
