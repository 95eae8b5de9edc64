/*
 * Edits the page measures of a sheet design. Single fields write to the form by name, as do the
 * page sizes and the clearing buttons, which set two values in turn; templates, copying and
 * pasting are dispatched to the store as actions instead. The fields themselves are not written
 * out here but drawn from the pageMeasures list, one group under each heading.
 */
import { ActionIcon, Button, Group, Menu, Text, UnstyledButton } from '@mantine/core';
import { ChevronDown, MoveHorizontal, MoveVertical, X } from 'lucide-react';
import type { ReactNode } from 'react';
import { updateLabelPrinterConfigWithSheetLabelAsync } from '../../actions/label/label';
import {
  SHEET_MARGIN_LEFT,
  SHEET_MARGIN_TOP,
  SHEET_NAME,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_SCALE,
  SHEET_SIZE_WIDTH,
  SHEET_SPACING_H,
  SHEET_SPACING_V,
} from '../../model/constants';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import {
  DEFAULT_SHEET_A4,
  DEFAULT_SHEET_LETTER,
  DEFAULT_SHEET_SHIPPING,
  DEFAULT_SHEET_SMALL_SQUARE,
  measureForDefaultSheet,
  nameForDefaultSheet,
} from '../../model/sheets';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { DimensionField } from '../../widgets/DimensionField';
import { useFormValues } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { PercentageField } from '../../widgets/PercentageField';
import { type PageMeasure, pageMeasures } from '../options';
import { onCopyClick, onPasteClick } from './pageLayoutClipboard';
import { SheetTemplateDropdown } from './SheetTemplateDropdown';
import styles from './sheet.module.css';

/** The second of two values follows the first after this time. */
const SECOND_VALUE_MS = 250;

/**
 * Holds keys, not measures: the name is looked up when the menu is drawn, and width and height
 * when an entry is clicked. A further size must be known to both nameForDefaultSheet and
 * measureForDefaultSheet.
 */
const PAGE_SIZES = [
  DEFAULT_SHEET_A4,
  DEFAULT_SHEET_LETTER,
  DEFAULT_SHEET_SHIPPING,
  DEFAULT_SHEET_SMALL_SQUARE,
];

/** The measures of a page, typed one by one, from a template or from another design. */
export const PageLayout = () => {
  const { dispatch } = useAppStore();
  const { change } = useFormValues();
  const metric = useAppState(({ labelConfig }) => labelConfig.metric);
  const name = useAppState(({ labelConfig }) => labelConfig.printerConfig[SHEET_NAME]);
  // Decides whether the Scaling field is drawn; with other printers that section is left out.
  const isPreview = useAppState(({ selectedPrinter }) => isPreviewPrinter(selectedPrinter?.id ?? ''));
  // Sets the first value at once and the second from a timer, so for 250 ms a new width stands
  // beside the old height. The names and the pair of values must come in the same order, since
  // they are matched by position alone.
  const changeBoth = (first: string, second: string, [value, secondValue]: readonly unknown[]) => {
    change(first, value);
    setTimeout(() => change(second, secondValue), SECOND_VALUE_MS);
  };
  // The measures are asked for in the unit that the design uses at the time, so the same entry
  // gives different numbers for a metric design and one that is not.
  const setSize = (size: string) => {
    const { width, height } = measureForDefaultSheet(size, metric);
    changeBoth(SHEET_SIZE_WIDTH, SHEET_SIZE_HEIGHT, [width, height]);
  };
  // Both clearing buttons store null and not 0, although their captions speak of zero. Anything
  // that reads these settings has to accept null as no margin and no spacing.
  return (
    <div className={styles.layout}>
      <div>
        <Group justify="space-between">
          <Text fw={600}>Page Layout</Text>
          <Button.Group>
            <LinkButton
              text="Copy"
              help="Create a link that can be used to share this exact Page Layout."
              onClick={() => dispatch(onCopyClick())}
            />
            <LinkButton
              text="Paste"
              help="Paste in a Page Layout Link to apply a previously copied Layout."
              onClick={() => dispatch(onPasteClick())}
            />
          </Button.Group>
        </Group>
        <Text size="xs" c="dimmed" className={styles.name}>
          {name}
        </Text>
        <SheetTemplateDropdown
          didSelect={(template) => dispatch(updateLabelPrinterConfigWithSheetLabelAsync(template))}
        />
        <Heading
          clear="Zero Margins"
          onClear={() => changeBoth(SHEET_MARGIN_LEFT, SHEET_MARGIN_TOP, [null, null])}
        >
          Edge Margin
        </Heading>
        <Measures group="margin" />
      </div>
      <div>
        <Heading>
          <Menu position="bottom-start" width={160} withinPortal={false}>
            <Menu.Target>
              <UnstyledButton className={styles.sizes}>
                Page Size
                <ChevronDown size={14} />
              </UnstyledButton>
            </Menu.Target>
            <Menu.Dropdown>
              {PAGE_SIZES.map((size) => (
                <Menu.Item key={size} onClick={() => setSize(size)}>
                  {nameForDefaultSheet(size)}
                </Menu.Item>
              ))}
            </Menu.Dropdown>
          </Menu>
        </Heading>
        <Measures group="size" />
        <Heading
          clear="Zero Spacing"
          onClear={() => changeBoth(SHEET_SPACING_H, SHEET_SPACING_V, [null, null])}
        >
          Label Spacing
        </Heading>
        <Measures group="spacing" />
        {isPreview && (
          <>
            <Heading>Other</Heading>
            <PercentageField
              name={SHEET_SIZE_SCALE}
              leftLabel="Scaling"
              placeholder="100"
              helpText="Make small adjustments to achieve perfect alignment."
            />
          </>
        )}
      </div>
    </div>
  );
};

interface LinkButtonProps {
  readonly text: string;
  readonly help: string;
  readonly onClick: () => void;
}

/**
 * The help is set apart from the caption because the short texts do not say that a link is what
 * gets copied or pasted.
 */
const LinkButton = ({ text, help, onClick }: LinkButtonProps) => (
  <OrvPopper position="top center" content={help}>
    <Button size="xs" variant="default" onClick={onClick}>
      {text}
    </Button>
  </OrvPopper>
);

/**
 * The two optional members belong together: the button is drawn when `clear` has a text, and
 * `onClear` is what it then runs. Given alone, `onClear` has no effect.
 */
interface HeadingProps {
  readonly children: ReactNode;
  /** What a button at its end does. */
  readonly clear?: string;
  readonly onClear?: () => void;
}

/**
 * The button shows only an icon, so the text of `clear` serves twice, as its popup and as its
 * accessible name.
 */
const Heading = ({ children, clear, onClear }: HeadingProps) => (
  <div className={`section-heading ${styles.heading}`}>
    {children}
    {clear && (
      <OrvPopper position="top center" content={clear}>
        <ActionIcon size={20} radius="xl" aria-label={clear} onClick={onClear}>
          <X size={14} />
        </ActionIcon>
      </OrvPopper>
    )}
  </div>
);

/**
 * Only the two spacings have an icon. Looking up the name of another measure gives undefined, and
 * its field goes without.
 */
const arrows = { [SHEET_SPACING_H]: MoveHorizontal, [SHEET_SPACING_V]: MoveVertical };

/**
 * Draws the fields of one group in the order of pageMeasures. The help text comes in three pieces,
 * with the middle word in bold; that word also names a field without a caption, so "label" would
 * be read out as "Space between labels".
 */
const Measures = ({ group }: Pick<PageMeasure, 'group'>) => {
  // The unit belongs to the design and not to a field: a click reported by one field flips
  // `metric` in the form, and the fields of all groups follow the design's value.
  const { change } = useFormValues();
  const metric = useAppState(({ labelConfig }) => labelConfig.metric);
  return pageMeasures
    .filter((measure) => measure.group === group)
    .map(({ name, caption, help: [begin, word, end] }) => (
      <DimensionField
        key={name}
        name={name}
        leftLabel={caption}
        icon={arrows[name as keyof typeof arrows]}
        aria-label={caption ? undefined : `Space between ${word}s`}
        placeholder="None"
        helpText={
          <Text>
            {begin}
            <b>{word}</b>
            {end}
          </Text>
        }
        isMetric={metric}
        onClick={() => change('metric', !metric)}
      />
    ));
};
