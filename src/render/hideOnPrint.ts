import type { FabricImage, FabricObject } from 'fabric';
import { convertTruthyShowHideStringToBoolean } from '../lib/booleanWords';
import type { Values } from '../lib/values';
import { isPicture } from '../model/objectKinds';
import type { CanvasObjectRecord } from '../model/records';
import {
  isSelected,
  OBJECT_BORDER_COLOR_CONDITIONAL,
  OBJECT_BORDER_COLOR_DEFAULT,
  OBJECT_BORDER_COLOR_HIDDEN,
} from './fabricSetup';
import { handleImageConfig } from './images/imageObjects';
import { showsPlaceholder } from './images/placeholder';

// Which objects stay off the printed label, and how those look while the design is edited. Design files hold
// the keys of the conditions: they never change.

export const HIDE_ON_PRINT_KEY = 'hideOnPrintKey';
/** Tests the object's own printed text. */
export const HIDE_ON_PRINT_KEY_PRINTED_VALUE = '___HIDE_ON_PRINT_KEY_PRINTED_VALUE___';
export const HIDE_ON_PRINT_CONDITION_KEY = 'hideOnPrintCondition';
export const HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM = 'HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM';
export const HIDE_ON_PRINT_CONDITION_LENGTH_PARAM = 'HIDE_ON_PRINT_CONDITION_LENGTH_PARAM';

export const HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD = 'HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD';
export const HIDE_ON_PRINT_CONDITION_IS_KEYWORD = 'HIDE_ON_PRINT_CONDITION_IS_KEYWORD';
export const HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN = 'HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN';
export const HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN = 'HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN';
export const HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC = 'HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC';

interface Parameters {
  readonly keyword: string | undefined;
  readonly length: string;
}

interface Condition {
  /** The condition's name in the visibility panel. */
  readonly name: string;
  readonly isMet: (text: string, parameters: Parameters) => boolean;
  /** What the panel says of a text that meets the condition, and of one that doesn't. */
  readonly met: (keyword: string, length: string, word: string) => string;
  readonly notMet: (keyword: string, length: string, word: string) => string;
}

const conditions: Readonly<Record<string, Condition>> = {
  [HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD]: {
    name: 'exists or matches keywords',
    isMet: (text, { keyword }) =>
      keyword
        ? text.normalize('NFC').includes(keyword.normalize('NFC'))
        : convertTruthyShowHideStringToBoolean(text),
    met: (keyword, _length, word) =>
      keyword ? `contains "${keyword}"` : `is set to any value or a keyword: true, on, yes, ${word}.`,
    notMet: (keyword, _length, word) =>
      keyword ? `does not contain "${keyword}"` : `is empty or set to a keyword: false, off, no, ${word}`,
  },
  [HIDE_ON_PRINT_CONDITION_IS_KEYWORD]: {
    name: 'is keyword',
    isMet: (text, { keyword }) => text.normalize('NFC') === (keyword ?? '').normalize('NFC'),
    met: (keyword) => `exactly matches "${keyword}"`,
    notMet: (keyword) => `does not exactly match "${keyword}"`,
  },
  [HIDE_ON_PRINT_CONDITION_LENGTH_LESS_THAN]: {
    name: 'length less than',
    isMet: (text, { length }) => text.length < Number.parseInt(length, 10),
    met: (_keyword, length) => `has a length less than ${length} characters.`,
    notMet: (_keyword, length) => `has a length greater than or equal to ${length} characters.`,
  },
  [HIDE_ON_PRINT_CONDITION_LENGTH_GREATER_THAN]: {
    name: 'length greater than',
    isMet: (text, { length }) => text.length > Number.parseInt(length, 10),
    met: (_keyword, length) => `has a length greater than ${length} characters.`,
    notMet: (_keyword, length) => `has a length less than or equal to ${length} characters.`,
  },
  [HIDE_ON_PRINT_CONDITION_LENGTH_BETWEEN_INC]: {
    name: 'length in range (inclusive)',
    isMet: (text, { length }) => isInRange(text.length, length),
    met: (_keyword, length) => `has a length inside or matching the range of ${length} characters.`,
    notMet: (_keyword, length) => `has a length outside the range of ${length} characters.`,
  },
};

/** The length or range of a condition; an emptied field shows a 0 and means it. */
export const conditionLength = (config: Values): string =>
  String(config[HIDE_ON_PRINT_CONDITION_LENGTH_PARAM] || 0);

/** Whether an object with these settings stays off the label. `testedText` defaults to the object's own text. */
export const calculateHidden = (config: Values, testedText?: string): boolean => {
  const text = testedText ?? config.text;
  if (typeof text !== 'string') {
    console.error('calculateHidden replacementText unsupported');
    return false;
  }
  if (!config[HIDE_ON_PRINT_KEY]) return false;
  const key = config[HIDE_ON_PRINT_CONDITION_KEY] ?? HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD;
  const condition = conditions[key];
  if (!condition) console.warn(`calculateHidden unknown condition: ${key}`);
  if (key === HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD) {
    const override = convertTruthyShowHideStringToOverrideHideOnPrint(text);
    if (override !== null) return override;
  }
  const isMet = condition?.isMet(text, {
    keyword: config[HIDE_ON_PRINT_CONDITION_EXISTS_KEYWORD_PARAM],
    length: conditionLength(config),
  });
  return config.hideOnPrintWhen ? !!isMet : !isMet;
};

/** True for "hide", false for "show"; null for everything else. */
export const convertTruthyShowHideStringToOverrideHideOnPrint = (value: unknown): boolean | null => {
  const word = typeof value === 'string' ? value.trim().toLowerCase() : '';
  return word === 'hide' ? true : word === 'show' ? false : null;
};

export const HideOnPrintKeyToText = (key: string): string =>
  key === HIDE_ON_PRINT_KEY_PRINTED_VALUE ? 'the printed value' : key;

export const HideOnPrintConditionKeyToText = (key: string): string => conditions[key]?.name ?? key;

/** When the object shows and when it hides, in words. */
export const HideOnPrintConditionKeyToHideShowDescriptions = (
  key: string,
  hidesWhenMet: boolean,
  keyword = '',
  length = 'NA',
): readonly [show: string, hide: string] => {
  const condition = conditions[key];
  if (!condition) {
    console.error(`HideOnPrintConditionKeyToHideShowDescriptions unknown key ${key}`);
    return ['NA', 'NA'];
  }
  return hidesWhenMet
    ? [condition.notMet(keyword, length, 'show'), condition.met(keyword, length, 'hide')]
    : [condition.met(keyword, length, 'show'), condition.notMet(keyword, length, 'hide')];
};

/** How strongly the design shows an object: hidden ones half, or not at all until they are selected. */
export const editorOpacity = (object: FabricObject, hidden: boolean, config?: Values): number => {
  // The mark of a missing picture can be switched off. Without the settings only its present look tells.
  if (showsPlaceholder(object) && (config ? config.hideOnError : object.opacity === 0)) return 0;
  if (!hidden) return 1;
  return object.hiddenUnlessSelected && !isSelected(object) ? 0 : 0.5;
};

/** Gives an object the look and the freedom that it has while the design is edited. */
export const adjustCanvasPropertiesForHideOnPrint = (
  object: FabricObject | null | undefined,
  hidden: boolean,
  record?: CanvasObjectRecord,
): void => {
  if (!object) return;
  if (!object.visible) console.error(`object ${object.uuid} is invisible: ${record?.config.text}`);
  const color = hidden ? OBJECT_BORDER_COLOR_HIDDEN : OBJECT_BORDER_COLOR_DEFAULT;
  const borderColor = record?.config[HIDE_ON_PRINT_KEY] ? OBJECT_BORDER_COLOR_CONDITIONAL : color;
  const opacity = editorOpacity(object, hidden, record?.config);
  const opacityChanged = object.opacity !== opacity;
  // A text that is being typed in can't be moved: the canvas library sees to that, and sets this when typing has ended.
  object.set({
    hideOnPrint: hidden,
    lockMovementX: hidden,
    lockMovementY: hidden,
    editable: !hidden,
    opacity,
    borderColor,
    cornerColor: borderColor,
    hasControls: !hidden,
    visible: true,
  });
  if (opacityChanged && record && isPicture(record.type)) {
    handleImageConfig(object as FabricImage, record.config);
  }
};

const isInRange = (length: number, range: string): boolean => {
  const limits = range.split('-');
  const [low, high] = limits.map((limit) => Number.parseInt(limit, 10)) as [number, number];
  if (limits.length === 2 && !Number.isNaN(low) && !Number.isNaN(high))
    return low <= length && length <= high;
  console.warn('calculateHidden bad range:', JSON.stringify(limits));
  return false;
};
