/*
 * Holds the sample variables that the examples popup offers, as plain data. Each entry is both the
 * variable to add and the words around it: the text put onto the label is the before part followed
 * by the reference. For NAME that is 'Hello, ' and then the reference. The inner arrays become
 * rows of buttons, and the first name of a group serves as the key of its row, so no group may be
 * empty and no two may begin with the same name.
 */
import type { VariableToAdd } from '../../actions/variables/addVariable';
import {
  CALC_OPERATION_KEY,
  CALC_OPERATION_MULTIPLY,
  KIND_PREFIX_CALC,
  KIND_PREFIX_CAMERA,
  KIND_PREFIX_DATE,
  KIND_PREFIX_FORMAT,
  KIND_PREFIX_LIST,
  KIND_PREFIX_PATH,
  KIND_PREFIX_STRESS,
  KIND_PREFIX_WEIGHT,
  LIST_OPTIONS_KEY,
  LIST_OPTIONS_VALUE_KEY,
  STRESS_TERMS_KEY,
} from '../../model/variableKinds';

/**
 * An example is passed on whole as the variable to add, so kind, name, value and config take
 * effect as they stand here. Settings must have the form their kind reads: list options are
 * objects with one value each, and stress terms are one string with a term on each line.
 */
export interface Example extends VariableToAdd {
  /**
   * Required here, though a variable may be added without a value, so that each example shows
   * something to begin with.
   */
  readonly value: string;
  readonly help: string;
  /** Stands before the variable in its text. */
  readonly before: string;
}

/** Variables to begin with, in groups. */
export const examples: readonly (readonly Example[])[] = [
  [
    {
      name: 'NAME',
      kind: '',
      value: 'Johnny',
      before: 'Hello, ',
      help: 'A variable named NAME with the value Johnny',
    },
    {
      name: 'ZIPCODE',
      kind: '',
      value: '80302',
      before: 'Ship to: ',
      help: 'A variable named ZIPCODE with the value 80302',
    },
  ],
  [
    {
      name: 'SIZES',
      kind: KIND_PREFIX_LIST,
      value: 'Medium',
      before: 'Size: ',
      help: 'A list of common clothing sizes.',
      config: {
        [LIST_OPTIONS_KEY]: ['Small', 'Medium', 'Large'].map((size) => ({ [LIST_OPTIONS_VALUE_KEY]: size })),
      },
    },
    {
      name: 'EXPIRES',
      kind: KIND_PREFIX_DATE,
      value: 'in two weeks',
      before: 'Expires ',
      help: 'Date variables read and format date/time.',
    },
  ],
  [
    {
      name: 'INGREDIENTS',
      kind: KIND_PREFIX_STRESS,
      value: 'sugar, whole milk powder, cocoa butter, soy lecithin, natural flavor, wheat flour, milkfat',
      before: 'Ingredients: ',
      help: 'Bold allergens and other key terms inside an ingredients list.',
      config: { [STRESS_TERMS_KEY]: 'milk\nsoy\nwheat' },
    },
  ],
  [
    {
      name: 'PRICE',
      kind: KIND_PREFIX_FORMAT,
      value: '5.5',
      before: 'Price: $',
      help: 'Format variables for pricing.',
    },
    {
      name: 'TARE',
      kind: KIND_PREFIX_WEIGHT,
      value: '3.1 lb',
      before: 'Tare: ',
      help: 'Weight variables read and format weight values.',
    },
  ],
  [
    {
      name: 'TOTAL',
      kind: KIND_PREFIX_CALC,
      value: 'Calculated',
      before: 'Total: $',
      help: 'Calculation variables can multiply two other variables.',
      config: { [CALC_OPERATION_KEY]: CALC_OPERATION_MULTIPLY },
    },
    {
      name: 'SERIAL',
      kind: KIND_PREFIX_CALC,
      value: '1234',
      before: 'Serial number: ',
      help: 'Calculation variables can increment a serial number.',
    },
  ],
  [
    {
      name: 'DIR',
      kind: KIND_PREFIX_PATH,
      value: './images',
      before: 'Image folder: ',
      help: 'Path variables are locations on your computer.',
    },
    {
      name: 'PHOTO',
      kind: KIND_PREFIX_CAMERA,
      value: 'Camera',
      before: '',
      help: 'Use an attached web camera to update an image.',
    },
  ],
];
