import { designNameOf } from '../../model/designName';
import type { CommandPayload } from '../command';

const ERROR_CAUSE_DESIGN_NOT_FOUND = 'ERROR_CAUSE_DESIGN_NOT_FOUND';
const ERROR_CAUSE_DESIGN_NOT_PINNED = 'ERROR_CAUSE_DESIGN_NOT_PINNED';

export interface KnownDesigns {
  readonly pinnedDocs: readonly string[];
  readonly recentDocs: readonly string[];
}

/**
 * Puts the file of the pinned design in place of its name. Whatever file the caller named is dropped: a command
 * from the network prints only what the user has pinned. Whether the file is there is asked by whoever opens it.
 */
export const enforceNoFileOnlyDesign = (
  payload: CommandPayload,
  { pinnedDocs, recentDocs }: KnownDesigns,
): CommandPayload => {
  const { design } = payload;
  if (typeof design !== 'string') throw new Error('design required');
  const name = designNameOf(design);
  const isNamed = (path: string) => designNameOf(path) === name;
  const file = pinnedDocs.find(isNamed);
  if (file === undefined) {
    if (recentDocs.some(isNamed))
      throw new Error(`Design "${design}" must be pinned on the Home Screen.`, {
        cause: ERROR_CAUSE_DESIGN_NOT_PINNED,
      });
    throw new Error(
      `Design "${design}" not found. Open or save a design file with the name "${design.replace(/\.tqc$/, '')}.tqc" and pin the Recent Design to the Home Screen.`,
      { cause: ERROR_CAUSE_DESIGN_NOT_FOUND },
    );
  }
  return { ...payload, design: null, file };
};
