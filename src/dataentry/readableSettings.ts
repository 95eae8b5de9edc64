/*
 * Filters a variable's settings by the type each known key must have, so that editors can rely on
 * what they read.
 */
import type { Values } from '../lib/values';
import {
  CALC_OPERATION_KEY,
  DATE_FORMAT_KEY,
  KV_DATA_KEY,
  LIST_OPTIONS_KEY,
  SCALE_DEVICE_KEY,
  SCRIPT_KEY,
  SETTINGS_NAMING_VARIABLES,
  STRESS_MODE_KEY,
  STRESS_TERMS_KEY,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_TO_UNIT_KEY,
} from '../model/variableKinds';

const texts = [
  DATE_FORMAT_KEY,
  WEIGHT_FROM_UNIT_KEY,
  WEIGHT_TO_UNIT_KEY,
  SCALE_DEVICE_KEY,
  CALC_OPERATION_KEY,
  SCRIPT_KEY,
  STRESS_TERMS_KEY,
  STRESS_MODE_KEY,
  ...SETTINGS_NAMING_VARIABLES,
];

const isText = (value: unknown): boolean => typeof value === 'string';
const isObject = (value: unknown): boolean => typeof value === 'object' && value !== null;

/**
 * Keys without a test pass with any value.
 */
const tests: Readonly<Record<string, (value: unknown) => boolean>> = {
  ...Object.fromEntries(texts.map((key) => [key, isText])),
  // An empty list passes, but a single entry that is a plain string or null rejects the whole
  // list.
  [LIST_OPTIONS_KEY]: (value) => Array.isArray(value) && value.every(isObject),
  [KV_DATA_KEY]: (value) => value instanceof Map,
};

/**
 * A variable's settings without those that no editor can read. The design keeps them until the user sets them anew:
 * other programs write designs, too.
 */
export const readableSettings = (config: Values): Values => {
  // Null counts as readable for each key. A number under a text key, say 5 as the script, is
  // dropped, while the other settings stay. If nothing is dropped, the same object is returned,
  // not a copy.
  const isReadable = ([key, value]: [string, unknown]) => value === null || !tests[key] || tests[key](value);
  const entries = Object.entries(config);
  return entries.every(isReadable) ? config : Object.fromEntries(entries.filter(isReadable));
};
