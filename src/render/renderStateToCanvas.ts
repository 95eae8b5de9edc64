import type { FabricObject, StaticCanvas } from 'fabric';
import { ELEMENT_BARCODE, ELEMENT_TEXT } from '../model/constants';
import type { AppStateRecord, CanvasObjectRecord } from '../model/records';
import { replaceVariablesWithMatches, variableNamesFromString } from '../model/references';
import type { LabelContent } from '../variables/valueMap';
import { rendererOptions } from './barcodes/barcodeOptions';
import { drawAhead } from './barcodes/barcodeRenderer';
import { convertKeyToColorWithState } from './colors';
import { adjustCanvasPropertiesForHideOnPrint, calculateHidden } from './hideOnPrint';
import { isStandIn } from './images/StandIn';
import { barcodeConfig } from './kinds/barcode';
import { kindOf } from './kinds/kinds';
import { isDesignTab, type Substitution, substituteVariables } from './substitution';

/**
 * Puts a label's values, colours and hide-on-print conditions onto the objects of the canvas and
 * draws it. For a label to print, `updateErrorState` is off: barcode errors are not stored, and an empty value
 * never shows its reference.
 */
export const renderStateToCanvas = async (
  { state, values }: LabelContent,
  canvas: StaticCanvas,
  updateErrorState = true,
): Promise<void> => {
  const showsEmptyReferences = updateErrorState && isDesignTab(state);
  const objects = new Map(canvas.getObjects().map((object) => [object.uuid, object]));
  const drawings: unknown[] = [];
  for (const record of state.canvasRecord.present.objects) {
    const object = objects.get(record.id);
    if (!object || isStandIn(object)) continue;
    const substitution = substituteVariables(record, values, showsEmptyReferences);
    if (substitution) applyColors(object, record, substitution, state);
    if (record.config.hideOnPrintKey) {
      const hidden = calculateHidden(record.config, substitution?.hideText);
      adjustCanvasPropertiesForHideOnPrint(object, hidden, record);
    }
    object.isLeftOut = !showsEmptyReferences && hasNothingToShow(record, substitution);
    // The Design tab shows it again as it is by then.
    if (object.isLeftOut && !updateErrorState) continue;
    const row = { record, substitution, state, updateErrorState };
    drawings.push(kindOf(record.type).show?.(object, row));
  }
  await Promise.all(drawings);
  canvas.renderAll();
};

/** An empty value leaves the place of its barcode or picture white, whatever else stands beside it in the text. */
const hasNothingToShow = (
  { type, config }: CanvasObjectRecord,
  substitution: Substitution | null,
): boolean => {
  if (type === ELEMENT_TEXT || typeof config.text !== 'string') return false;
  const names = variableNamesFromString(config.text);
  if (names.length === 0) return config.text.trim() === '';
  return substitution?.text === replaceVariablesWithMatches(config.text, {}, names);
};

/** Has the barcodes of a label to print drawn beside the page, which can do something else meanwhile. */
export const drawBarcodesAhead = ({ state, values }: LabelContent, asVectors: boolean): Promise<void> =>
  drawAhead(
    state.canvasRecord.present.objects.flatMap((record) => {
      const substitution = record.type === ELEMENT_BARCODE && substituteVariables(record, values, false);
      return substitution ? [rendererOptions(barcodeConfig({ record, state }, substitution))] : [];
    }),
    asVectors,
  );

const applyColors = (
  object: FabricObject,
  { config }: CanvasObjectRecord,
  { fillKey, strokeKey }: Substitution,
  state: AppStateRecord,
): void => {
  const colors: { fill?: string | null; stroke?: string | null } = {};
  if (config.fillKey) colors.fill = convertKeyToColorWithState(fillKey, state);
  if (config.strokeKey) colors.stroke = convertKeyToColorWithState(strokeKey, state);
  object.set(colors);
};
