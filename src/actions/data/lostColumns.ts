import { changeOpenFile } from '../../model/openFile';

/** By which the next version of the list is read. */
export const noteLackOf = (lackingColumns: readonly string[]): void => changeOpenFile({ lackingColumns });
