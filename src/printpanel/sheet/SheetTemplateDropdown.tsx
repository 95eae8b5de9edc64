/*
 * Offers the templates of AllSheets in a select, by maker and product number. The options are
 * built once, when the module loads, and the products of one template share that template object
 * as their value. A choice is kept in local state and handed to the caller through `didSelect`.
 */
import { useState } from 'react';
import { AllSheets, type SheetTemplate } from '../../model/sheets';
import { OrvSelect } from '../../widgets/OrvSelect';
import styles from './sheet.module.css';

interface SheetTemplateDropdownProps {
  readonly didSelect: (template: SheetTemplate) => void;
}

interface Product {
  readonly count: string | number;
  readonly name: string;
}

/**
 * Serves the options and the heading alike, so both have the same two parts.
 */
const row = ({ count, name }: Product) => (
  <span className={styles.product}>
    <span className={styles.count}>{count}</span>
    {name}
  </span>
);

/** An entry for every product of every template. */
const options = AllSheets.flatMap((template) =>
  template.skus.map(({ id, mfg }) => ({ template, count: template.count, name: `${mfg.name} ${id}` })),
).map(({ template, ...product }, index) => ({
  value: template,
  index,
  searchText: `${product.count} - ${product.name}`,
  label: row(product),
}));

/** Finds a maker's label sheet by its number. */
export const SheetTemplateDropdown = ({ didSelect }: SheetTemplateDropdownProps) => {
  // Starts empty on each mount and isn't read from the design, so it shows just what was chosen
  // here.
  const [chosen, setChosen] = useState<SheetTemplate | null>(null);
  const choose = (template: SheetTemplate) => {
    setChosen(template);
    didSelect(template);
  };
  return (
    <OrvSelect
      field={{ value: chosen, change: (template) => choose(template as SheetTemplate) }}
      options={options}
      // One of several products of a template stands for all.
      defaultValue={options.find(({ value }) => value === chosen)}
      label="Load from Template"
      placeholder="Load from Template"
      heading={row({ count: 'Count', name: 'MFG SKU' })}
    />
  );
};
