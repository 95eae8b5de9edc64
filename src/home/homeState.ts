import { folderOf, stemOf } from '../lib/paths';
import { isLoading } from '../model/busy';
import type { AppStateRecord, DocumentsMeta } from '../model/records';

/** One design as Home shows it. */
export interface HomeDocumentEntry {
  readonly fullPath: string;
  /** The file name without its extension; remote requests name pinned designs by it. */
  readonly tqcName: string;
  readonly dirName: string;
  /** The label as it was last saved. */
  readonly pngUrl?: string;
}

/** What Home shows of the window's state. */
export const mapHomeStateToProps = ({ ui }: AppStateRecord) => ({
  /** The lists of designs have not come yet. */
  isLoading: isLoading({ ui }),
  pinnedDocs: documentEntries(ui.pinnedDocs, ui.pinnedDocsMeta),
  recentDocs: documentEntries(ui.recentDocs, ui.recentDocsMeta),
});

const documentEntries = (paths: readonly string[], meta: DocumentsMeta): readonly HomeDocumentEntry[] =>
  paths.map((fullPath) => {
    const pngUrl = meta[fullPath]?.pngUrl;
    return {
      fullPath,
      tqcName: stemOf(fullPath),
      dirName: folderOf(fullPath),
      ...(pngUrl ? { pngUrl } : {}),
    };
  });
