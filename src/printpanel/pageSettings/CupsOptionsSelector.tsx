/*
 * Turns a driver's option map into one dropdown per option. The map is first reduced to keys,
 * value lists and the driver's present value; the design's choice is then laid over that, and a
 * pick goes to `onChange` with the raw option key. PageSize takes a path of its own, where the
 * papers are grouped by origin and 'Custom' reads as the label's dimensions. Only the texts are
 * made readable: keys and values go back just as the driver spells them.
 */
import type { Values } from '../../lib/values';
import type { DriverOptionMap } from '../../model/driverOptions';
import { ListField } from '../../widgets/ListField';
import {
  customPaperDisplayName,
  formatDims,
  formatOptionKey,
  formatOptionValue,
  isCustomPaper,
} from './driverTexts';

/** Prints a page of the label's own size. */
const CUSTOM = 'Custom';

interface LabelDimensions {
  readonly width: number;
  readonly height: number;
  readonly metric: boolean;
}

interface CupsOptionsSelectorProps {
  readonly options: DriverOptionMap;
  /** The design's choices. */
  readonly initialValues: Values | null | undefined;
  readonly onChange: (key: string, value: string) => void;
  readonly labelDimensions: LabelDimensions;
}

/** The options of a printer's driver. What the design doesn't choose stays as the driver has it. */
export const CupsOptionsSelector = ({
  options,
  initialValues,
  onChange,
  labelDimensions,
}: CupsOptionsSelectorProps) =>
  formatDriverOptions(options).map((option) => {
    const { originalKey: key, displayKey, selectedValue, allOptions } = option;
    // A missing set of choices, a missing key and a stored null all count as "not chosen".
    const chosen = initialValues?.[key] ?? null;
    // The list's values come from object keys and are strings, so a stored number such as 600 has
    // to become '600' to match its entry.
    const current: string | null = chosen === null ? selectedValue : String(chosen);
    const choose = (value: string) => onChange(key, value);
    // Without a choice in the design, 'Custom' is shown if the driver offers it, even over the
    // driver's own mark: `{ A4: true, Custom: false }` shows the label's size. Nothing is stored
    // until someone chooses.
    if (key === 'PageSize')
      return renderPageSizeDropdown(
        allOptions,
        chosen === null && allOptions.includes(CUSTOM) ? CUSTOM : current,
        choose,
        labelDimensions,
      );
    const textOf = (value: string) => formatOptionValue(key, value, true);
    return (
      <ListField
        key={key}
        face={`${displayKey}: ${current === null ? 'Default' : textOf(current)}`}
        entries={allOptions.map((value) => ({ value, text: textOf(value) }))}
        current={current ?? ''}
        onChoose={choose}
      />
    );
  });

interface DriverOptionDisplay {
  readonly originalKey: string;
  readonly displayKey: string;
  /** The driver's present value. */
  readonly selectedValue: string | null;
  readonly allOptions: readonly string[];
}

/**
 * The array test is needed because `typeof` also calls an array an object. Entries that are no map
 * of values are dropped.
 */
export const formatDriverOptions = (options: DriverOptionMap): readonly DriverOptionDisplay[] =>
  Object.entries(options)
    .filter(([, values]) => typeof values === 'object' && values !== null && !Array.isArray(values))
    .map(([originalKey, values]) => ({
      originalKey,
      displayKey: formatOptionKey(originalKey),
      selectedValue: getSelectedValue(values),
      allOptions: Object.keys(values),
    }));

/**
 * Takes the first value marked strictly `true`. Null, when none is marked, ends up as the text
 * 'Default'.
 */
const getSelectedValue = (values: Readonly<Record<string, boolean>>): string | null =>
  Object.keys(values).find((value) => values[value] === true) ?? null;

const renderPageSizeDropdown = (
  values: readonly string[],
  current: string | null,
  choose: (value: string) => void,
  { width, height, metric }: LabelDimensions,
) => {
  const labelSize = formatDims(width, height, metric);
  // Null and 'Custom' share one text, in step with `current ?? CUSTOM` below, so the face and the
  // marked entry agree.
  const textOf = (value: string | null): string => {
    if (value === null || value === CUSTOM) return labelSize;
    return isCustomPaper(value) ? customPaperDisplayName(value) : formatOptionValue('PageSize', value, true);
  };
  // The order of the groups decides the order of the entries; within a group the driver's order
  // stays. `holds` is taken out so that only title and help travel with an entry.
  const entries = sizeGroups.flatMap(({ holds, ...group }) =>
    values.filter(holds).map((value) => ({ value, text: textOf(value), group })),
  );
  return (
    <ListField
      key="PageSize"
      face={`Size: ${textOf(current)}`}
      entries={entries}
      current={current ?? CUSTOM}
      onChoose={choose}
    />
  );
};

/**
 * The last test negates the two before it, so no value drops out of the list. A further group must
 * be excluded there too, or its papers appear twice.
 */
const sizeGroups = [
  {
    title: 'Default Label Dimension',
    help: 'Send the label design dimensions to the printer.',
    holds: (value: string) => value === CUSTOM,
  },
  {
    title: 'macOS Sizes',
    help: 'These sizes are managed by macOS separate from Tavrel or the printer driver.',
    holds: isCustomPaper,
  },
  {
    title: 'Driver Sizes',
    help: 'These sizes are built-in to the system printer driver.',
    holds: (value: string) => value !== CUSTOM && !isCustomPaper(value),
  },
];
