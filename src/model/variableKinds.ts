import type { Values } from '../lib/values';

// The kinds of variables with their settings. Design files hold the kind keys and the settings' keys.

export const KIND_PREFIX_SYS = 'TV';
export const KIND_PREFIX_LIST = 'LIST';
export const KIND_PREFIX_DATE = 'DATE';
export const KIND_PREFIX_WEIGHT = 'WEIGHT';
export const KIND_PREFIX_FORMAT = 'FORMAT';
export const KIND_PREFIX_STRESS = 'STRESS';
export const KIND_PREFIX_CALC = 'CALC';
export const KIND_PREFIX_KV = 'KV';
export const KIND_PREFIX_LOOKUP = 'LOOKUP';
export const KIND_PREFIX_ALIAS = 'ALIAS';
export const KIND_PREFIX_PATH = 'PATH';
export const KIND_PREFIX_SCRIPT = 'SCRIPT';
export const KIND_PREFIX_CAMERA = 'CAMERA';

export interface VariableKind {
  /** Empty for plain text; a variable of that kind stores no kind. */
  readonly key: string;
  readonly name: string;
  /** In the menus of kinds. */
  readonly icon: string | null;
  /** Beside a variable of the kind. */
  readonly metaIcon: string | null;
}

const kind = (key: string, name: string, icon: string): VariableKind => ({ key, name, icon, metaIcon: icon });

/** In the order of every menu of kinds. */
export const VariableKinds: readonly VariableKind[] = [
  { key: '', name: 'Plain Text', icon: 'font', metaIcon: null },
  { key: KIND_PREFIX_SYS, name: 'System', icon: null, metaIcon: 'computer' },
  kind(KIND_PREFIX_LIST, 'List', 'unordered list'),
  kind(KIND_PREFIX_DATE, 'Date', 'calendar alternate outline'),
  kind(KIND_PREFIX_WEIGHT, 'Weight', 'weight'),
  kind(KIND_PREFIX_FORMAT, 'Format', 'pencil'),
  kind(KIND_PREFIX_STRESS, 'Stress', 'paint brush'),
  kind(KIND_PREFIX_CALC, 'Calculation', 'calculator'),
  kind(KIND_PREFIX_KV, 'Key/Value', 'map signs'),
  kind(KIND_PREFIX_LOOKUP, 'Lookup', 'book'),
  kind(KIND_PREFIX_ALIAS, 'Alias', 'copy outline'),
  kind(KIND_PREFIX_PATH, 'Path', 'folder'),
  kind(KIND_PREFIX_SCRIPT, 'Script', 'magic'),
  kind(KIND_PREFIX_CAMERA, 'Camera', 'camera'),
];

export const VariableKindsForUserSelection: readonly VariableKind[] = VariableKinds.filter(
  ({ key }) => key !== KIND_PREFIX_SYS,
);

export const KnownVariableKindsMap: ReadonlySet<string> = new Set(VariableKinds.map(({ key }) => key));

// Settings that several kinds share.
export const PRECISION_KEY = 'precision';
export const TRAILING_PAD_KEY = 'trailing_pad';
export const DECIMAL_ALT_CHAR = 'decimal_alt_char';
export const SUPERSCRIPT_PAD_KEY = 'superscript_trailing_pad';
export const UNDERLINE_PAD_KEY = 'underline_trailing_pad';
export const HIDE_DECIMAL = 'hide_decimal';
export const HIDE_ON_FORM_KEY = 'hide_on_form';

export const LIST_OPTIONS_KEY = 'list_options';
export const LIST_OPTIONS_VALUE_KEY = 'value';

export const DATE_FORMAT_KEY = 'format';
export const DATE_FORMATS: readonly string[] = ['LT', 'LTS', 'LL', 'll', 'LLL', 'lll', 'llll'];
export const DEFAULT_DATE_FORMAT = 'll';
export const DATE_EXAMPLES: readonly string[] = [
  'now',
  'today',
  'tomorrow',
  '48 hours from now',
  'in two weeks',
  'July 1st, 1980',
  'next monday at 9:41am',
];

export const WEIGHT_FROM_UNIT_KEY = 'fromUnit';
export const WEIGHT_TO_UNIT_KEY = 'toUnit';
export const WEIGHT_SHOW_UNIT_KEY = 'showUnit';
export const SCALE_DEVICE_KEY = 'scale_device';
export const WEIGHT_TARE_KEY = 'WEIGHT_TARE';
export const WEIGHT_ALLOW_NEGATIVE = 'WEIGHT_ALLOW_NEGATIVE';
/**
 * A value whose decimals stand behind a point in every language: that of a design which didn't say its own yet, or of a
 * program that writes so.
 */
export const WEIGHT_PLAIN_VALUE = 'WEIGHT_PLAIN_VALUE';
export const WEIGHT_ALLOW_UNSTABLE = 'WEIGHT_ALLOW_UNSTABLE';
export const WEIGHT_UNITS: readonly string[] = ['mg', 'g', 'kg', 'oz', 'lb', 'lb/oz', 'mt', 't'];
export const DEFAULT_WEIGHT_UNIT = 'lb';

export const CALC_OPERATION_KEY = 'calc_operation';
export const CALC_OPERATION_ADD_SELF = 'CALC_ADD';
export const CALC_OPERATION_ADDITION = 'CALC_ADDITION';
export const CALC_OPERATION_MULTIPLY = 'CALC_MULTIPLY';
export const CALC_OPERATIONS: readonly string[] = [
  CALC_OPERATION_ADD_SELF,
  CALC_OPERATION_ADDITION,
  CALC_OPERATION_MULTIPLY,
];
export const CALC_ON_PRINT_KEY = 'calc_on_print';
export const CALC_AUTO_PAD_KEY = 'calc_auto_pad';
export const CALC_USER_VALUE_KEY = 'calc_user_value';
export const CALC_IGNORE_COPIES_KEY = 'calc_ignore_copies';
/** A text with the language of the computer on which it was typed, where the design has another one. */
export const TYPED_ELSEWHERE_KEY = 'typed_elsewhere';
/** Names a counter for life: its own name, its design and the design's copies may change. */
export const CALC_COUNTER_KEY = 'calc_counter';
/** The next number behind the last print. Another value was typed: it is the new beginning. */
export const CALC_NEXT_KEY = 'calc_next';
/** Which beginning the counter goes on from; none before somebody has typed one. */
export const CALC_BEGUN_KEY = 'calc_begun';
/** Where a counter stood before somebody sent it back, and in which beginning. */
export const CALC_HIGHEST_KEY = 'calc_highest';
export const CALC_HIGHEST_BEGUN_KEY = 'calc_highest_begun';
export const CALC_INPUT_1_KEY = 'calc_input_1';
export const CALC_INPUT_2_KEY = 'calc_input_2';

export const FORMAT_SPLIT_STRING = 'format_split_string';
export const FORMAT_SPLIT_INDEX = 'format_split_index';
export const FORMAT_PAD_LEFT_CHAR_KEY = 'format_pad_left_char';
export const FORMAT_PAD_LENGTH_KEY = 'format_pad_length';
export const FORMAT_ONLY_ALPHANUMERIC_KEY = 'format_only_alphanumeric';
export const FORMAT_MAX_LENGTH_KEY = 'format_max_length';
export const FORMAT_MAX_LENGTH_RIGHT_KEY = 'format_max_length_right';
export const FORMAT_TEXT_PREFIX = 'format_text_prefix';
export const FORMAT_TEXT_PREFIX_SUPERSCRIPT = 'format_text_prefix_superscript';

/** A `ReadonlyMap` in the user's order. */
export const KV_DATA_KEY = 'KV_DATA_KEY';
/** The same entries with lower-cased keys; both are always written together. */
export const KV_DATA_KEY_LC = 'KV_DATA_KEY_LC';

export const LOOKUP_KV_KEY = 'lookup_kv';
export const LOOKUP_INPUT_1_KEY = 'lookup_input_1';
export const LOOKUP_INPUT_1_SUBSTRING = 'lookup_input_1_substring';
export const LOOKUP_INPUT_1_CASE_SENSITIVE = 'lookup_input_1_case_sensitive';

export const ALIAS_INPUT_1_KEY = 'alias_input_1';

export const SCRIPT_KEY = 'js';

export const CAMERA_DEVICE_ID_KEY = 'camera_device_id';

export const STRESS_TERMS_KEY = 'stress_terms';
export const STRESS_BOLD_KEY = 'stress_bold';
export const STRESS_ITALIC_KEY = 'stress_italic';
export const STRESS_UNDERLINE_KEY = 'stress_underline';
export const STRESS_CASE_SENSITIVE_KEY = 'stress_case_sensitive';
export const STRESS_ACCENT_SENSITIVE_KEY = 'stress_accent_sensitive';
export const STRESS_MODE_KEY = 'stress_mode';
export const STRESS_MODE_WORD = 'word';
export const STRESS_MODE_PARTIAL = 'partial';
export const STRESS_MODE_ITEM = 'item';
export const STRESS_CUSTOM_PREFIX_KEY = 'stress_custom_prefix';
export const STRESS_CUSTOM_SUFFIX_KEY = 'stress_custom_suffix';

// System counters.
export const SYS_COPY = '$COPY';
export const SYS_COPIES = '$COPIES';
export const SYS_ROW = '$ROW';
export const SYS_ROWS = '$ROWS';
export const SYS_SET = '$SET';
export const SYS_SETS = '$SETS';
export const SYS_COPY_DEFAULT = '1';
export const SYS_COPIES_DEFAULT = 'X';
export const SYS_ROW_DEFAULT = '1';
export const SYS_ROWS_DEFAULT = 'X';
export const SYS_SET_DEFAULT = '1';
export const SYS_SETS_DEFAULT = 'X';
export const systemDefaults: Readonly<Record<string, string>> = {
  [SYS_COPY]: SYS_COPY_DEFAULT,
  [SYS_COPIES]: SYS_COPIES_DEFAULT,
  [SYS_ROW]: SYS_ROW_DEFAULT,
  [SYS_ROWS]: SYS_ROWS_DEFAULT,
  [SYS_SET]: SYS_SET_DEFAULT,
  [SYS_SETS]: SYS_SETS_DEFAULT,
};

/** Settings that hold the compound name of another variable. */
export const SETTINGS_NAMING_VARIABLES: readonly string[] = [
  LOOKUP_KV_KEY,
  LOOKUP_INPUT_1_KEY,
  ALIAS_INPUT_1_KEY,
  WEIGHT_TARE_KEY,
  CALC_INPUT_1_KEY,
  CALC_INPUT_2_KEY,
];

const colorNames: readonly (readonly [string, string])[] = [
  ['R', 'red'],
  ['G', 'green'],
  ['B', 'blue'],
  ['C', 'cyan'],
  ['M', 'magenta'],
  ['Y', 'yellow'],
  ['K', 'black'],
];

const decimals = { [PRECISION_KEY]: 2, [TRAILING_PAD_KEY]: true };

const defaultConfigs: ReadonlyMap<string, Values> = new Map<string, Values>([
  [KIND_PREFIX_DATE, { [DATE_FORMAT_KEY]: DEFAULT_DATE_FORMAT }],
  [
    KIND_PREFIX_WEIGHT,
    {
      [WEIGHT_FROM_UNIT_KEY]: DEFAULT_WEIGHT_UNIT,
      [WEIGHT_TO_UNIT_KEY]: DEFAULT_WEIGHT_UNIT,
      [WEIGHT_SHOW_UNIT_KEY]: true,
      ...decimals,
      [SCALE_DEVICE_KEY]: null,
    },
  ],
  [
    KIND_PREFIX_CALC,
    {
      [CALC_OPERATION_KEY]: CALC_OPERATION_ADD_SELF,
      [CALC_ON_PRINT_KEY]: true,
      [CALC_AUTO_PAD_KEY]: true,
      [CALC_USER_VALUE_KEY]: 1,
      [CALC_INPUT_1_KEY]: null,
      [CALC_INPUT_2_KEY]: null,
      ...decimals,
    },
  ],
  [KIND_PREFIX_FORMAT, decimals],
  [
    KIND_PREFIX_KV,
    {
      [KV_DATA_KEY]: new Map(colorNames),
      [KV_DATA_KEY_LC]: new Map(colorNames.map(([key, value]) => [key.toLowerCase(), value])),
    },
  ],
  [KIND_PREFIX_SCRIPT, { [SCRIPT_KEY]: "context.result = 'abc'.toUpperCase();" }],
  [KIND_PREFIX_CAMERA, { [CAMERA_DEVICE_ID_KEY]: null }],
  [
    KIND_PREFIX_STRESS,
    {
      [STRESS_TERMS_KEY]: 'text\nstress',
      [STRESS_BOLD_KEY]: true,
      [STRESS_ITALIC_KEY]: false,
      [STRESS_UNDERLINE_KEY]: false,
      [STRESS_CASE_SENSITIVE_KEY]: false,
      [STRESS_ACCENT_SENSITIVE_KEY]: false,
      [STRESS_MODE_KEY]: STRESS_MODE_WORD,
      [STRESS_CUSTOM_PREFIX_KEY]: '',
      [STRESS_CUSTOM_SUFFIX_KEY]: '',
    },
  ],
]);

const noConfig: Values = {};

export const defaultConfigForKind = (kind: string | null): Values =>
  defaultConfigs.get(kind ?? '') ?? noConfig;

const samples: ReadonlyMap<string, string> = new Map([
  [KIND_PREFIX_LIST, 'Empty'],
  [KIND_PREFIX_DATE, 'next month'],
  [KIND_PREFIX_WEIGHT, '35 g'],
  [KIND_PREFIX_CALC, '1234'],
  [KIND_PREFIX_FORMAT, '1.00'],
  [KIND_PREFIX_STRESS, 'This is the input text for the stress variable.'],
  [KIND_PREFIX_SYS, 'X'],
  [KIND_PREFIX_PATH, './images'],
  [KIND_PREFIX_KV, 'Data Holder'],
  [KIND_PREFIX_LOOKUP, 'Lookup'],
  [KIND_PREFIX_ALIAS, 'Alias'],
  [KIND_PREFIX_SCRIPT, 'Code'],
  [KIND_PREFIX_CAMERA, 'Camera'],
]);

/** What a new variable of the kind starts with. */
export const variableSampleDataForKind = (kind: string | null): string =>
  samples.get(kind ?? '') ?? 'ABC 123';

const placeholders: ReadonlyMap<string, string> = new Map([
  [KIND_PREFIX_KV, 'Data Holder'],
  [KIND_PREFIX_LOOKUP, 'Lookup'],
  [KIND_PREFIX_ALIAS, 'Alias'],
]);

/** The hint of an empty value field. */
export const variablePlaceholderForKind = (kind: string | null): string =>
  placeholders.get(kind ?? '') ?? 'Enter text...';

/** Whether the variable numbers labels: each print leaves it at the next number. */
export const isCounter = ({
  kind,
  config,
}: {
  readonly kind: string | null;
  readonly config: Values;
}): boolean =>
  kind === KIND_PREFIX_CALC &&
  (config[CALC_OPERATION_KEY] ?? CALC_OPERATION_ADD_SELF) === CALC_OPERATION_ADD_SELF;
