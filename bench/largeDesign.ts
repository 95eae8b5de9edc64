import type { Values } from '../src/lib/values';
import { type AppSavedRecord, ImportRecord } from '../src/model/records';

/** The design with its objects repeated until there are `objects`, their texts filled from `rows` of 10 columns. */
export const enlarged = (design: AppSavedRecord, objects: number, rows: number): AppSavedRecord => {
  const header = Array.from({ length: 10 }, (_, column) => `COLUMN_${column}`);
  const data = Array.from({ length: rows }, (_, row) =>
    Object.fromEntries(header.map((name) => [name, `${name} of row ${row}`])),
  );
  const { canvasRecord } = design;
  const source = (i: number) => i % canvasRecord.objects.length;
  const numbers = Array.from({ length: objects }, (_, i) => i);
  const config = (i: number): Values => ({
    ...canvasRecord.objects[source(i)]!.config,
    text: `{${header[i % header.length]}}`,
  });
  return {
    ...design,
    dataImport: ImportRecord({ header, data }),
    canvasRecord: {
      ...canvasRecord,
      // Those of the texts that were replaced, which no column fills any more.
      variables: [],
      objects: numbers.map((i) => ({ ...canvasRecord.objects[source(i)]!, id: `o${i}`, config: config(i) })),
      fabricRep: {
        ...canvasRecord.fabricRep,
        objects: numbers.map((i) => ({
          ...canvasRecord.fabricRep.objects[source(i)],
          uuid: `o${i}`,
          left: -350 + (i % 20) * 35,
          top: -140 + Math.floor(i / 20) * 11,
        })),
      },
    },
  };
};
