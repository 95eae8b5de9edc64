/*
 * Shows the page controls that suit the selected printer, or nothing at all. What applies is
 * decided by `offeredPageSettings` from the app state and the platform; the component draws the
 * result and reads and writes the values through the surrounding form. On Windows either the
 * compatibility checkbox or the paper list appears, depending on whether driver settings are kept,
 * while driver options belong to other platforms.
 */
import { Text } from '@mantine/core';
import type { ReactNode } from 'react';
import { getPlatform, SUPPORT_EMAIL } from '../../lib/identity';
import {
  CUPS_DRIVER_OPTIONS,
  DYMO_IGNORE_UNPRINTABLE_AREA,
  IGNORE_JOB_HANDLES_COPIES,
  MOCK_MODE,
  SHEET_SIZE_HEIGHT,
  SHEET_SIZE_WIDTH,
  USE_PRINTER_ORIENTATION,
} from '../../model/constants';
import { isOnPages } from '../../model/labelForPrinter';
import { useAppState } from '../../widgets/appStore';
import { useField, useFormValues } from '../../widgets/form/FormScope';
import { renderCheckbox } from '../renderCheckbox';
import { CupsOptionsSelector } from './CupsOptionsSelector';
import { offeredPageSettings } from './offeredPageSettings';
import { CompatibilityMode, PaperSizes } from './WindowsPageSettings';

/** How a print meets the printer's own handling of pages. */
export const PageSettings = ({ platform = getPlatform() }: { platform?: string }) => {
  const selectedPrinter = useAppState((state) => state.selectedPrinter);
  const printers = useAppState((state) => state.printers);
  const labelConfig = useAppState((state) => state.labelConfig);
  // All driver options live in one object under one form key. That is why `onChange` below spreads
  // the earlier choices first: picking a Resolution after `{ PageSize: 'A4' }` would otherwise
  // lose the A4.
  const { values, change } = useFormValues();
  // What is offered follows the stored `labelConfig`, whereas the controls show the form's values.
  const offered = offeredPageSettings({ selectedPrinter, printers, labelConfig }, platform);
  const { windowsPrinter, driverOptions, copies, orientation, dymoMargin } = offered;
  // Avoids a heading with nothing under it. The hooks have to stay above this return, since React
  // needs the same hooks in the same order on each render.
  if (!Object.values(offered).some(Boolean)) return null;
  const { widthMeasure, heightMeasure, metric } = labelConfig;
  // When labels are laid out on pages, the sheet is what the printer gets, so the 'Custom' paper
  // has to read as the sheet's size and not the label's.
  const [width, height] = isOnPages(values[MOCK_MODE])
    ? [values[SHEET_SIZE_WIDTH], values[SHEET_SIZE_HEIGHT]]
    : [widthMeasure, heightMeasure];
  // A field may hold text or nothing: '210' becomes 210, while an empty or unreadable side becomes
  // 0 instead of NaN. The unit comes from the label in both cases.
  const dimensions = { width: Number(width) || 0, height: Number(height) || 0, metric };
  return (
    <>
      <h3 className="section-heading">Page Settings</h3>
      {windowsPrinter?.keepsSettings && <CompatibilityMode />}
      {windowsPrinter && !windowsPrinter.keepsSettings && <PaperSizes printerId={windowsPrinter.id} />}
      {driverOptions && (
        <CupsOptionsSelector
          options={driverOptions}
          initialValues={values[CUPS_DRIVER_OPTIONS]}
          onChange={(key, value) =>
            change(CUPS_DRIVER_OPTIONS, { ...values[CUPS_DRIVER_OPTIONS], [key]: value })
          }
          labelDimensions={dimensions}
        />
      )}
      {copies && (
        <PageCheckbox name={IGNORE_JOB_HANDLES_COPIES} label="Render All">
          <Text>
            Use <b>Render All</b> if your printer only prints one copy even though multiple copies are
            selected.
          </Text>
          <Text mt="sm">
            Use <b>Render All</b> to group labels in the same print job so they are not mixed with other jobs
            in a print queue.
          </Text>
          <Text mt="sm">
            Known to be required for some Epson printers. Please email {SUPPORT_EMAIL} if you use this option
            with other printers. 🤔
          </Text>
        </PageCheckbox>
      )}
      {orientation && (
        <PageCheckbox name={USE_PRINTER_ORIENTATION} label="Force Orientation">
          <Text>
            Use <b>Force Orientation</b> if your printer is not properly printing portrait or landscape.
          </Text>
          <Text mt="sm">Use with the orientation buttons on the Label tab.</Text>
        </PageCheckbox>
      )}
      {dymoMargin && (
        <PageCheckbox name={DYMO_IGNORE_UNPRINTABLE_AREA} label="Ignore DYMO Margin">
          <Text>
            Use <b>Ignore DYMO Margin</b> if a DYMO LabelWriter print is shifted or the first characters are
            clipped.
          </Text>
          <Text mt="sm">This disables Tavrel's built-in DYMO leading-edge margin for this print.</Text>
        </PageCheckbox>
      )}
    </>
  );
};

/**
 * A component of its own because `useField` is a hook: the checkboxes come and go with the
 * printer, and a hook may not be called conditionally inside `PageSettings`.
 */
const PageCheckbox = ({ name, label, children }: { name: string; label: string; children: ReactNode }) =>
  renderCheckbox(useField(name), { label, popoverContent: children });
