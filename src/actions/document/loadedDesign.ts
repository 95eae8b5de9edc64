import { dataSourceRecordForFilename } from '../../import/dataSource';
import type { AppSavedRecord, CanvasRecord, ImportRecord, PrintLogRecord } from '../../model/records';
import { variablizeConstrainedKnownKinds } from '../../model/variableNames';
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
