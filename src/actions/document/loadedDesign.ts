import { dataSourceRecordForFilename } from '../../import/dataSource';
import { MockPrinterId } from '../../model/constants';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import type {
  AppSavedRecord,
  AppStateRecord,
  CanvasRecord,
  ImportRecord,
  PrintLogRecord,
} from '../../model/records';
import { variablizeConstrainedKnownKinds } from '../../model/variableNames';
import { firstColors, firstPage } from '../label/newDesign';
import { withMendedPictures } from '../objects/svgPictures';
import { withPlainWeights } from './plainWeights';

// What a design file's content becomes before a window takes it over. Nothing here reads or changes state.

/** Brings designs of earlier versions into today's form. */
export const transmogrifySavedRecord = (saved: AppSavedRecord): AppSavedRecord => {
  const canvasRecord = withPlainWeights(saved);
  const legacy = canvasRecord.import && withDataSource(canvasRecord.import);
  const isLegacyUsed = legacy !== null && legacy.data.length > 0;
  return {
    ...saved,
    canvasRecord: {
      ...canvasRecord,
      fabricRep: { ...canvasRecord.fabricRep, background: null },
      import: isLegacyUsed ? null : legacy,
    },
    dataImport: isLegacyUsed ? legacy : saved.dataImport,
    ui: { ...saved.ui, renderCount: 0, usbError: null },
  };
};

/** The design as a window opens it, for those who print it without that. */
export const openedDesign = (file: AppSavedRecord, state: AppStateRecord): AppSavedRecord => {
  const saved = transmogrifySavedRecord(file);
  const { labelConfig } = saved;
  const open = { ...state, labelConfig, saved };
  const left = [
    ...firstColors(open),
    ...(isPreviewPrinter(saved.printerId || MockPrinterId) ? firstPage(open) : []),
  ].map(({ value }) => [value.name, value.value]);
  return {
    ...saved,
    labelConfig: {
      ...labelConfig,
      printerConfig: { ...labelConfig.printerConfig, ...Object.fromEntries(left) },
    },
    canvasRecord: withMendedPictures(withoutNamelessVariables(saved.canvasRecord)),
    dataImport: withVariableNames(saved.dataImport),
  };
};

const withDataSource = (legacy: ImportRecord): ImportRecord =>
  typeof legacy.source === 'string' && legacy.dataSource === null
    ? { ...legacy, source: null, dataSource: dataSourceRecordForFilename(legacy.source) }
    : legacy;

export const withoutNamelessVariables = (record: CanvasRecord): CanvasRecord => ({
  ...record,
  variables: record.variables.filter(({ name }) => name),
  variablesCached: record.variablesCached.filter(({ name }) => name),
});

/** The last row when the selected one lies past the data; null when it does not. */
export const repairedRow = ({ data, selectedRow }: ImportRecord): number | null =>
  data.length > 0 && selectedRow >= data.length ? data.length - 1 : null;

/** Column names become names of variables; those without a usable one are dropped. */
export const withVariableNames = (dataImport: ImportRecord): ImportRecord => {
  const names = new Map(dataImport.header.map((title) => [title, variablizeConstrainedKnownKinds(title)]));
  if ([...names].every(([title, name]) => title === name)) return dataImport;
  const nameOf = (title: string) => names.get(title) ?? variablizeConstrainedKnownKinds(title);
  return {
    ...dataImport,
    header: dataImport.header.map(nameOf).filter(Boolean),
    data: dataImport.data.map((row) =>
      Object.fromEntries(
        Object.entries(row).flatMap(([title, text]) => (nameOf(title) ? [[nameOf(title), text]] : [])),
      ),
    ),
  };
};

export const printLogForDesign = (printLog: PrintLogRecord): PrintLogRecord => ({
  ...printLog,
  filename: typeof printLog.filename === 'string' ? printLog.filename : null,
  editing: false,
});
