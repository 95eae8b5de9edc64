/*
 * Connects the row text of the print form to DataRowsInput and adds what that input cannot know:
 * starting a print, sorting against the imported data, opening the row selection and collating.
 * Typed text and presets end up in the same form value.
 */
import { Button } from '@mantine/core';
import { PanelTop } from 'lucide-react';
import { selectImportData } from '../../actions/data/dataImport';
import { COLLATE_ROWS_AND_COPIES, PRINTER_COPIES, PRINTER_ROWS } from '../../model/constants';
import { consolidateRowString } from '../../variables/rowText';
import { valuesLocale } from '../../variables/valuesLocale';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { handlePrintClick } from '../printForm';
import { isPrintingActive, isUnableToPrint } from '../printStatus';
import { renderCheckbox } from '../renderCheckbox';
import { DataRowsInput } from './DataRowsInput';

/** Which rows of the imported data the design prints. */
export const DataRowsField = () => {
  // The state is read when Enter is pressed, so the check before printing sees the newest state
  // and not that of the last render.
  const { dispatch, getState } = useAppStore();
  const { value, change } = useField(PRINTER_ROWS);
  const dataImport = useAppState((state) => state.dataImport);
  const { data, selecting } = dataImport;
  const locale = useAppState(valuesLocale);
  const isActive = useAppState(isPrintingActive);
  // Collating is offered only for copies stored as a number; a variable reference is a string and
  // hides the option.
  const copies = useAppState(({ labelConfig }) => labelConfig.printerConfig[PRINTER_COPIES]);
  // Has to stay below the hooks, which must run in the same order on each render, with data or
  // without.
  if (data.length === 0) return null;
  const chooseRows = () => dispatch(selectImportData(true));
  return (
    <DataRowsInput
      value={value ?? null}
      onChange={change}
      onPresetSelect={change}
      onEnter={() => !isUnableToPrint(getState()) && dispatch(handlePrintClick())}
      onSort={() => value && change(consolidateRowString(value, dataImport, locale))}
      forceClosed={selecting || isActive}
      actionButton={{ icon: PanelTop, label: 'Choose Rows', onClick: chooseRows }}
      extraPopoverContent={
        <>
          <div>
            or{' '}
            <Button variant="default" size="xs" leftSection={<PanelTop size={15} />} onClick={chooseRows}>
              Choose Rows
            </Button>
          </div>
          {typeof copies === 'number' && <CollateCopies />}
        </>
      }
    />
  );
};

/**
 * A component of its own because it calls a hook: it is drawn only under a condition, where
 * DataRowsField could not call useField itself. renderCheckbox is a plain function, so the hook
 * belongs to this component.
 */
const CollateCopies = () => (
  <div>
    <div className="section-heading">Options</div>
    {renderCheckbox(useField(COLLATE_ROWS_AND_COPIES), {
      label: 'Collate Copies',
      popoverContent: (
        <>
          Collating will group rows for each copy, e.g. 1,2,3,1,2,3,1,2,3
          <br />
          Normal printing will group copies for each row, e.g. 1,1,1,2,2,2,3,3,3
        </>
      ),
    })}
  </div>
);
