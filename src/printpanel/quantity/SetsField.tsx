/*
 * Shows the field that repeats the print job, or just a link that opens it. A stored number of
 * sets above one, or a variable, holds the field open; otherwise a local flag decides, and the
 * link to open it appears once more than one copy is asked for.
 */
import { Anchor, Text } from '@mantine/core';
import { useState } from 'react';
import { PRINTER_COPIES, PRINTER_SETS } from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { isPrintingDisabled, quantityVariables } from '../printStatus';
import { printValues } from '../printValues';
import { PrintQuantityVariableField } from './PrintQuantityVariableField';
import { isQuantityActive } from './quantity';

/** How often to repeat the whole print; out of the way until it is needed. */
export const SetsField = () => {
  // Focusing the field sets this too, so that lowering 3 sets to 1 does not take the field away
  // while somebody types.
  const [showAdvancedPrintOptions, setShowAdvancedPrintOptions] = useState(false);
  const variables = useAppState(quantityVariables);
  const { fields } = useAppState(printValues);
  const hasSets = isQuantityActive(fields[PRINTER_SETS]);
  const isOpen = showAdvancedPrintOptions || hasSets;
  // A closed field yields false without asking for the print status.
  const isDisabled = useAppState((state) => isOpen && isPrintingDisabled(state));
  const hasCopies = useAppState(({ labelConfig }) =>
    isQuantityActive(labelConfig.printerConfig[PRINTER_COPIES]),
  );
  // Hiding is not offered while the sets themselves keep the field open: with 3 sets a click on
  // the link would change nothing visible. With 1 set it can be hidden.
  const canToggle = isOpen ? !hasSets : hasCopies;
  return (
    <>
      {isOpen && (
        <PrintQuantityVariableField
          name={PRINTER_SETS}
          labelText="Printed Sets"
          variables={variables}
          disabled={isDisabled}
          onFocusField={() => setShowAdvancedPrintOptions(true)}
          help={<SetsHelp hasVariables={variables.length > 0} />}
        />
      )}
      {canToggle && (
        <Anchor
          component="button"
          size="xs"
          w="fit-content"
          onClick={() => setShowAdvancedPrintOptions(!showAdvancedPrintOptions)}
        >
          {isOpen ? 'Hide ▲' : 'Copy options...'}
        </Anchor>
      )}
    </>
  );
};

const SetsHelp = ({ hasVariables }: { hasVariables: boolean }) => (
  <>
    <Text>Repeat the entire print job multiple times.</Text>
    <Text>Useful when each copy in a set needs to share a serial number.</Text>
    {hasVariables && <Text c="dimmed">Enter a number or select a variable from the dropdown.</Text>}
  </>
);
