/*
 * Lets the user set how many copies of a label to print, by number or variable, and starts the
 * print. The values shown come from `printValues`, which already applies the rules of the print
 * mode, and a change goes back through the form field. Enter in the field and a click on the
 * button both end in `handlePrintClick`. In the mode that fills whole pages only the button is
 * left.
 */
import { Button, Text, UnstyledButton } from '@mantine/core';
import { Info, Printer } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { MOCK_MODE, MOCK_MODE_BATCH_PDF, PRINTER_COPIES, SHEET_PRINT_SKIP } from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { NoThermalPrinterSegment } from '../printers/NoThermalPrinterSegment';
import { handlePrintClick } from '../printForm';
import {
  hasNoPrinters,
  isPrintingDisabled,
  isUnableToPrint,
  printButtonColor,
  quantityVariables,
} from '../printStatus';
import { printValues } from '../printValues';
import styles from './CopiesField.module.css';
import { PrintQuantityVariableField } from './PrintQuantityVariableField';
import { copiesForPages } from './quantity';

/** The copies of each label, with the button that prints them. */
export const CopiesField = () => {
  // `getState` is read when Enter is pressed, so the field needn't be drawn again whenever the
  // ability to print changes.
  const { dispatch, getState } = useAppStore();
  const variables = useAppState(quantityVariables);
  const hasNone = useAppState(hasNoPrinters);
  // The last hook before the early return below: React needs the same hooks in the same order at
  // every draw, so new ones belong above it.
  const { fields, numberLabelsPerPage: perPage } = useAppState(printValues);
  // Every page is filled with one label: there is nothing to choose.
  if (fields[MOCK_MODE] === MOCK_MODE_BATCH_PDF)
    return <PrintButton fullWidth>{`${perPage ?? ''} Labels Per Page`}</PrintButton>;
  // Without variables and without a known number of labels per page the help would be empty, so
  // none is offered.
  const hasHelp = variables.length > 0 || perPage;
  return (
    <PrintQuantityVariableField
      name={PRINTER_COPIES}
      labelText="Copies"
      hint={hasNone && <NoPrinterHint />}
      size="md"
      variables={variables}
      help={hasHelp && <CopiesHelp hasVariables={variables.length > 0} />}
      onEnter={() => !isUnableToPrint(getState()) && dispatch(handlePrintClick())}
    >
      <PrintButton>Print</PrintButton>
    </PrintQuantityVariableField>
  );
};

/** By itself: it changes twice with every print, and all around it would be drawn again. */
const PrintButton = ({ fullWidth, children }: { fullWidth?: boolean; children: string }) => {
  const { dispatch } = useAppStore();
  // This one really disables the button. `isDisabled` below only sets `data-disabled`, which
  // changes the look but lets clicks through, so a click counts while other labels are still being
  // drawn.
  const isUnable = useAppState(isUnableToPrint);
  const isDisabled = useAppState(isPrintingDisabled);
  const color = useAppState(printButtonColor);
  // The browser reports a click made with Enter as `detail` 0 and the second half of a double
  // click as 2, so `detail < 2` keeps the keyboard working. Enter held down would click again and
  // again; preventing repeated keydowns stops that.
  return (
    <Button
      size="md"
      color={color}
      className={color === 'red' ? styles.fault : undefined}
      disabled={isUnable}
      data-disabled={isDisabled || undefined}
      fullWidth={fullWidth}
      leftSection={<Printer size={18} />}
      // A double click is one wish. The progress display would catch its second half, but opens for long prints only.
      onClick={({ detail }) => detail < 2 && dispatch(handlePrintClick())}
      onKeyDown={(event) => event.repeat && event.preventDefault()}
      onKeyUp={ignoreSpace}
    >
      {children}
    </Button>
  );
};

const NoPrinterHint = () => (
  <OrvPopper on="click" hoverable content={<NoThermalPrinterSegment />}>
    <UnstyledButton aria-label="No Thermal Printer" className={styles.hint}>
      <Info size={20} />
    </UnstyledButton>
  </OrvPopper>
);

/** Enter prints; the space bar is too easily touched. */
const ignoreSpace = (event: KeyboardEvent) => {
  // Browsers click a button when the space bar is released, not when it is pressed, so this has to
  // be handled on keyup.
  if (event.key === ' ') event.preventDefault();
};

const CopiesHelp = ({ hasVariables }: { hasVariables: boolean }) => {
  // Taken from the values in force and not from the stored ones, so the skip is already limited to
  // what fits on the page.
  const { fields, numberLabelsPerPage: perPage } = useAppState(printValues);
  // Changes the same field that the user types in, so a number chosen here replaces a typed one or
  // a variable.
  const { change } = useField(PRINTER_COPIES);
  // The setting may be empty or text; both have to become a number for the sums and comparisons
  // below. With 30 labels per page and 5 skipped, the button "1" sets 25 copies and "5" sets 145.
  const skipped = Number(fields[SHEET_PRINT_SKIP] || 0);
  return (
    <div className={styles.help}>
      {hasVariables && (
        <div>
          <Text>Enter a number or select a variable.</Text>
          <Text c="dimmed">Variable output should be true, false or a number greater than 0.</Text>
        </div>
      )}
      {perPage && (
        <>
          <div className="section-heading">Full Pages</div>
          <Button.Group>
            {[1, 2, 3, 4, 5].map((pages) => (
              <Button
                key={pages}
                variant="default"
                fullWidth
                onClick={() => change(copiesForPages(pages, perPage, skipped))}
              >
                {pages}
                {skipped > 0 && '*'}
              </Button>
            ))}
          </Button.Group>
          <Text size="xs" c="dimmed">
            Tip: If you need more pages, generate one full page in Print Preview and adjust the number of
            copies in the system print dialog.
          </Text>
          {skipped > 0 && <Text size="xs">* Partial first page due to skipping {skipped}</Text>}
        </>
      )}
    </div>
  );
};
