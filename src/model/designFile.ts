import { toJson } from '../lib/orderedJson';
import type { Values } from '../lib/values';
import { ELEMENT_IMAGE_DYNAMIC, VALUES_LOCALE } from './constants';
import { hashesOf } from './designFile/integrity';
import { mendSerialisedObjects } from './designFile/serialisedObjects';
import { isPreviewPrinter } from './labelForPrinter';
import {
  AppSavedRecord,
  type AppStateRecord,
  type CanvasRecord,
  type ImportRecord,
  type ScrollBoundsRecord,
} from './records';

export * from './designFile/integrity';
export { checkSize, DesignTooLarge } from './designFile/limits';
export * from './designFile/mend';
export { appSavedRecordFromJSON, canvasRecordFromJSON } from './designFile/revive';

export interface SaveCircumstances {
  /** The application's readable version. */
  readonly version: string;
  readonly path: string;
  /** Where the label's view is scrolled to. */
  readonly scrollBounds: ScrollBoundsRecord;
  /** Where pictures lie that aren't beside the design. */
  readonly pictureFolders?: readonly string[];
  /** The picture stored for dynamic images, whose real one comes from the data of each row. */
  readonly placeholder: string;
}

/** What a window's state writes into its design file. */
export const savedRecordForState = (
  state: AppStateRecord,
  { version, path, scrollBounds, pictureFolders = [], placeholder }: SaveCircumstances,
): AppSavedRecord => {
  const printer = state.designPrinter ?? state.selectedPrinter;
  const nameHere = state.selectedPrinter?.id === printer?.id ? state.selectedPrinter?.name : null;
  const parts = {
    labelConfig: state.labelConfig,
    canvasRecord: writtenCanvas(state.canvasRecord.present, placeholder),
    ui: { ...state.ui, recentDocs: [], recentDocsMeta: {}, scrollBounds },
    live: state.live,
  };
  return AppSavedRecord({
    version,
    path,
    ...parts,
    hashes: hashesOf(parts),
    printerId: printer?.id,
    printerNickname: printer?.nickname,
    printerName: printer && !isPreviewPrinter(printer.id) ? printer.name || nameHere || null : null,
    dataImport: withoutSharedConfig(state.dataImport),
    printLog: state.printLog,
    pictureFolders,
  });
};

/** The text of a design file. What few designs have is written for them alone: the files of all others stay as they are. */
export const appSavedRecordToJSON = ({ pictureFolders, printerName, ...record }: AppSavedRecord): string => {
  const { lostColumns: _, isEmpty: __, corrections, ...rows } = record.dataImport;
  const { valuesLocale, printerConfig } = record.labelConfig;
  const settings = { ...printerConfig, [VALUES_LOCALE]: valuesLocale };
  return toJson({
    ...record,
    ...(valuesLocale && { labelConfig: { ...record.labelConfig, printerConfig: settings } }),
    dataImport: corrections.length === 0 ? rows : { ...rows, corrections },
    ...(printerName && { printerName }),
    ...(pictureFolders.length > 0 && { pictureFolders }),
  });
};

/** The state with another present canvas record; its undo history stays. */
export const appStateWithCanvas = (state: AppStateRecord, present: CanvasRecord): AppStateRecord => ({
  ...state,
  canvasRecord: { ...state.canvasRecord, present },
});

/** In the form in which it will be read again, so that the hashes match then. */
const writtenCanvas = (canvasRecord: CanvasRecord, placeholder: string): CanvasRecord => {
  const dynamic = new Set(
    canvasRecord.objects.filter(({ type }) => type === ELEMENT_IMAGE_DYNAMIC).map(({ id }) => id),
  );
  // How the user works on them is no part of the design.
  const records = canvasRecord.objects.map((object) => ({ ...object, selected: false, highlighted: false }));
  const written = {
    ...canvasRecord,
    objects: records,
    fabricRep: mendSerialisedObjects(canvasRecord.fabricRep, canvasRecord.objects),
  };
  const { fabricRep } = written;
  if (dynamic.size === 0 || !Array.isArray(fabricRep.objects)) return written;
  const objects = fabricRep.objects.map((object: Values) =>
    dynamic.has(object.uuid) ? { ...object, src: placeholder } : object,
  );
  return { ...written, fabricRep: { ...fabricRep, objects } };
};

const withoutSharedConfig = (dataImport: ImportRecord): ImportRecord =>
  dataImport.dataSource
    ? { ...dataImport, dataSource: { ...dataImport.dataSource, sharedConfig: {} } }
    : dataImport;
