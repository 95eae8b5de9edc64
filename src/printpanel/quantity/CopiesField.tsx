import { Button, Text, UnstyledButton } from '@mantine/core';
import { Info, Printer } from 'lucide-react';
import type { KeyboardEvent } from 'react';
import { MOCK_MODE, MOCK_MODE_BATCH_PDF, PRINTER_COPIES, SHEET_PRINT_SKIP } from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { NoThermalPrinterSegment } from '../printers/NoThermalPrinterSegment';
import { handlePrintClick } from '../printForm';
import { hasNoPrinters, isPrintingDisabled, printButtonColor, quantityVariables } from '../printStatus';
import { printValues } from '../printValues';
import styles from './CopiesField.module.css';
import { PrintQuantityVariableField } from './PrintQuantityVariableField';
import { copiesForPages } from './quantity';

/** The copies of each label, with the button that prints them. */
export const CopiesField = () => {
  const { dispatch } = useAppStore();
  const variables = useAppState(quantityVariables);
  const isDisabled = useAppState(isPrintingDisabled);
  const color = useAppState(printButtonColor);
  const hasNone = useAppState(hasNoPrinters);
  const { fields, numberLabelsPerPage: perPage } = useAppState(printValues);
  const isBatch = fields[MOCK_MODE] === MOCK_MODE_BATCH_PDF;
  const print = () => dispatch(handlePrintClick());

  const button = (
    <Button
      size="md"
      color={color}
      className={color === 'red' ? styles.fault : undefined}
      disabled={isDisabled}
      fullWidth={isBatch}
      leftSection={<Printer size={18} strokeWidth={1.75} />}
      // A double click is one wish. The progress display would catch its second half, but opens for long prints only.
      onClick={({ detail }) => detail < 2 && print()}
      onKeyDown={(event) => event.repeat && event.preventDefault()}
      onKeyUp={ignoreSpace}
    >
      {isBatch ? `${perPage ?? ''} Labels Per Page` : 'Print'}
    </Button>
  );
  // Every page is filled with one label: there is nothing to choose.
  if (isBatch) return button;
  const hasHelp = variables.length > 0 || perPage;
  return (
    <PrintQuantityVariableField
      name={PRINTER_COPIES}
      labelText="Copies"
      hint={hasNone && <NoPrinterHint />}
      size="md"
      variables={variables}
      help={hasHelp && <CopiesHelp hasVariables={variables.length > 0} />}
      onEnter={() => !isDisabled && print()}
    >
      {button}
    </PrintQuantityVariableField>
  );
};

const NoPrinterHint = () => (
  <OrvPopper
    trigger={
      <UnstyledButton aria-label="No Thermal Printer" className={styles.hint}>
        <Info size={20} strokeWidth={1.75} />
      </UnstyledButton>
    }
    on="click"
    hoverable
    position="left center"
    content={<NoThermalPrinterSegment />}
  />
);

/** Enter prints; the space bar is too easily touched. */
const ignoreSpace = (event: KeyboardEvent) => {
  if (event.key === ' ') event.preventDefault();
};

const CopiesHelp = ({ hasVariables }: { hasVariables: boolean }) => {
  const { fields, numberLabelsPerPage: perPage } = useAppState(printValues);
  const { change } = useField(PRINTER_COPIES);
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
