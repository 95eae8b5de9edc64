/*
 * Two controls for printing on Windows: a checkbox that stands for one of two named modes, and a
 * paper list with a button that fetches the papers anew. Neither keeps state of its own. Choices
 * go through the form, while the papers are read from the printer config in the app state.
 */
import { ActionIcon, Text } from '@mantine/core';
import { RefreshCw } from 'lucide-react';
import { refreshPrinterPaperSizes } from '../../actions/printers/printers';
import { showErrorBox } from '../../actions/window/windowDialogs';
import {
  COLOR_MODE,
  COLOR_MODE_FULL,
  MOCK_TARGET_PRINTER_SETTINGS,
  PRINT_PAPER_ID,
  PRINT_PAPERS_LIST,
  PRINT_SETTINGS_WIN_COMPAT,
  PRINT_SETTINGS_WIN_COMPAT_NONE,
  PRINT_SETTINGS_WIN_COMPAT_RASTER_2,
} from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { JoinedControls } from '../../widgets/FieldRow';
import { useField, useFormValues } from '../../widgets/form/FormScope';
import { renderCheckbox } from '../renderCheckbox';
import { PaperSizeSelector } from './PaperSizeSelector';

/** For driver settings that the design keeps: whether pages are sent as dots. */
export const CompatibilityMode = () => {
  const { values, change } = useFormValues();
  const isFullColour = values[COLOR_MODE] === COLOR_MODE_FULL;
  // A stored mode wins. Only without one does the colour mode decide: full colour starts with the
  // box off, everything else with it on.
  const mode =
    values[PRINT_SETTINGS_WIN_COMPAT] ??
    (isFullColour ? PRINT_SETTINGS_WIN_COMPAT_NONE : PRINT_SETTINGS_WIN_COMPAT_RASTER_2);
  // Translates between the checkbox's boolean and the two stored names. After the first click a
  // name is stored, so a later change of the colour mode no longer moves the box.
  const field = {
    value: mode === PRINT_SETTINGS_WIN_COMPAT_RASTER_2,
    change: (isOn: unknown) =>
      change(
        PRINT_SETTINGS_WIN_COMPAT,
        isOn ? PRINT_SETTINGS_WIN_COMPAT_RASTER_2 : PRINT_SETTINGS_WIN_COMPAT_NONE,
      ),
  };
  return renderCheckbox(field, {
    label: 'Compatibility Mode',
    popoverContent: (
      <Text>
        Use <b>Compatibility Mode</b> if your printer has errors printing complex labels.
      </Text>
    ),
  });
};

/** The papers that the printer's driver knows. */
export const PaperSizes = ({ printerId }: { printerId: string }) => {
  const { dispatch } = useAppStore();
  // One number serves the whole design, whatever the printer. After a change of printer it is
  // looked up in the other printer's list and may find no paper there.
  const { value, change } = useField(PRINT_PAPER_ID);
  // Both steps may be missing from the config; the list below then gets an empty array and is
  // disabled.
  const papers = useAppState(
    ({ labelConfig }) => labelConfig.printerConfig[MOCK_TARGET_PRINTER_SETTINGS]?.[PRINT_PAPERS_LIST],
  );
  const refresh = () => {
    console.info(`refreshing papers of ${printerId}`);
    // Nobody awaits a click handler, so a failure has to be caught here to reach the person.
    dispatch(refreshPrinterPaperSizes(printerId)).catch((error: Error) =>
      showErrorBox('Paper Sizes', error.message),
    );
  };
  return (
    <JoinedControls>
      <PaperSizeSelector
        paperSizes={papers?.[printerId] ?? []}
        selectedPaperId={value ?? null}
        onChange={change}
      />
      <ActionIcon variant="default" aria-label="Refresh Papers" onClick={refresh}>
        <RefreshCw />
      </ActionIcon>
    </JoinedControls>
  );
};
