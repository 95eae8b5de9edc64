/*
 * Offers the sheet templates of one chosen kind, each with its products, a drawing and a button
 * that hands the template to the caller. The kind is local state, while the unit belongs to the
 * caller. Every template needs at least one sku: the first one's id is the key of its row and
 * names its button.
 */
import { Button, Checkbox, Select } from '@mantine/core';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { SHEET_SIZE_HEIGHT, SHEET_SIZE_WIDTH } from '../../model/constants';
import { AllKinds, AllSheets, type SheetTemplate } from '../../model/sheets';
import { SheetDisplay } from '../../printpanel/sheet/SheetDisplay';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './SheetPicker.module.css';

interface SheetPickerProps {
  readonly didSelect: (template: SheetTemplate) => void;
  readonly isMetric: boolean;
  readonly setMetric: (isMetric: boolean) => void;
}

/**
 * A template's name is its kind, so several templates may share it.
 */
const sheetsOf = (kind: string) => AllSheets.filter(({ name }) => name === kind);

/**
 * Worked out once, when the module loads. A kind with 3 templates gets "(3 designs)" behind its
 * name, one with a single template "(1 design)". The closed field shows this label, while the
 * opened list draws the bare value.
 */
const kinds = AllKinds.map((kind) => {
  const { length } = sheetsOf(kind);
  return { value: kind, label: `${kind} (${length} design${length > 1 ? 's' : ''})` };
});

/** The label sheets that can be bought, one kind at a time. */
export const SheetPicker = ({ didSelect, isMetric, setMetric }: SheetPickerProps) => {
  // The list of kinds must not be empty: the exclamation mark only quiets the compiler.
  const [kind, setKind] = useState(AllKinds[0]!);
  return (
    <>
      <Select
        aria-label="Kind of Template"
        data-autofocus
        data={kinds}
        value={kind}
        allowDeselect={false}
        maxDropdownHeight={360}
        renderOption={({ option }) => option.value}
        onChange={(value) => value && setKind(value)}
      />
      <ul className={styles.sheets}>
        {sheetsOf(kind).map((template) => (
          <li key={template.skus[0]!.id}>
            <div className={styles.products}>
              {template.skus.map(({ id, mfg }) => (
                <span key={id}>
                  {mfg.name} {id}
                </span>
              ))}
            </div>
            <Sheet template={template} isMetric={isMetric} />
            <OrvPopper
              hoverable
              position="top center"
              content={
                <Checkbox label="Use metric" checked={isMetric} onChange={() => setMetric(!isMetric)} />
              }
            >
              <Button
                size="md"
                variant="light"
                leftSection={<Plus size={20} />}
                aria-label={`Use ${template.skus[0]!.mfg.name} ${template.skus[0]!.id}`}
                onClick={() => didSelect(template)}
              >
                Use
              </Button>
            </OrvPopper>
          </li>
        ))}
      </ul>
    </>
  );
};

const Sheet = ({ template, isMetric }: { template: SheetTemplate; isMetric: boolean }) => {
  const { sheet, label, count } = template;
  // Sizes are kept in inches. Metric ones become millimetres with one decimal: 8.5 × 254 is 2159,
  // and a tenth of it 215.9. Inches pass unrounded.
  const shown = (inches: number) => (isMetric ? Math.round(inches * 254) / 10 : inches);
  // The sheet and label go along in inches, and only the measures to be displayed are converted.
  return (
    <SheetDisplay
      sheet={sheet}
      label={label}
      numberLabelsPerPage={count}
      isMetric={isMetric}
      initialValues={{
        [SHEET_SIZE_HEIGHT]: shown(sheet.height),
        [SHEET_SIZE_WIDTH]: shown(sheet.width),
        copies: count,
      }}
      labelConfig={{ heightMeasure: shown(label.height), widthMeasure: shown(label.width), rotate: false }}
    />
  );
};
