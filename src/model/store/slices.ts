/*
 * Lists the reducers that `getStore` combines, under the names of the state's fields. All but
 * `canvasHistory` and `printQueue` replace the old value by what the action carries and merge
 * nothing, so a sender has to pass the complete new value.
 */
import { AppStateRecord } from '../records';
import { setWindowDpi } from '../windowDpi';
import { canvasHistory } from './canvasHistory';
import { createReducer } from './createReducer';
import { printQueue } from './printQueue';

/**
 * Gives the slices built here their values until an action changes them; `printQueue` and
 * `canvasHistory` bring their own.
 */
const initial = AppStateRecord();

/** One reducer for each field of the window's state, except the forms'. */
export const slices = {
  selectedPrinter: createReducer(initial.selectedPrinter, {
    'selectedPrinter/PRINTER_SELECT': (_, { payload }) => payload,
  }),
  designPrinter: createReducer(initial.designPrinter, {
    // Copies three fields only, so the printer's others never get into this slice; null passes
    // through.
    DESIGN_PRINTER_UPDATE: (_, { printer }) =>
      printer && { id: printer.id, nickname: printer.nickname, name: printer.name },
  }),
  printers: createReducer(initial.printers, { PRINTER_ENUMERATE_SUCCESS: (_, { results }) => results }),
  printQueue,
  scales: createReducer(initial.scales, { SCALE_ENUMERATE_SUCCESS: (_, { results }) => results }),
  saved: createReducer(initial.saved, { SAVED_UPDATE: (_, { record }) => record }),
  labelConfig: createReducer(initial.labelConfig, {
    LABEL_CONFIG_UPDATE: (_, { config }) => {
      if (!config.dpi) console.log('oops, setting labelConfig to null');
      // Runs within the dispatch, so the window's dpi is set before the store's listeners run. A
      // dpi of 0 or none gives null here, while the config itself is stored as it came.
      setWindowDpi(config.dpi || null);
      return config;
    },
  }),
  canvasRecord: canvasHistory,
  fonts: createReducer(initial.fonts, { FONT_UPDATE: (_, { fonts }) => fonts }),
  ui: createReducer(initial.ui, { UI_UPDATE: (_, { record }) => record }),
  ota: createReducer(initial.ota, { OTA_UPDATE: (_, { record }) => record }),
  live: createReducer(initial.live, { LIVE_UPDATE: (_, { record }) => record }),
  settings: createReducer(initial.settings, { SETTINGS_UPDATE: (_, { record }) => record }),
  dataImport: createReducer(initial.dataImport, { DATA_IMPORT_UPDATE: (_, { dataImport }) => dataImport }),
  integrations: createReducer(initial.integrations, {
    INTEGRATIONS_UPDATE: (_, { integrations }) => integrations,
  }),
  sharedImports: createReducer(initial.sharedImports, {
    SHARED_IMPORT_UPDATE: (_, { sharedImports }) => sharedImports,
  }),
  printLog: createReducer(initial.printLog, { PRINT_LOG_UPDATE: (_, { printLog }) => printLog }),
};
