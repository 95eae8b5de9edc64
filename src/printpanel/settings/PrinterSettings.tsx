import type { Values } from '../../lib/values';
import type { PrinterRecord } from '../../model/records';
import { useAppState } from '../../widgets/appStore';
import { ListField } from '../../widgets/ListField';
import { OrvPopper } from '../../widgets/OrvPopper';
import { offeredSettings } from './offeredSettings';

interface PrinterSettingsProps {
  /** Told the setting's name and the value that was chosen. */
  readonly change: (name: string, value: unknown) => void;
  /** The window's selected printer without it. */
  readonly printer?: PrinterRecord;
  /** What is set already; the design's printer settings without it. */
  readonly initialValues?: Values;
  /** Offers only these. */
  readonly names?: readonly string[];
}

/** The settings that a label printer has of its own, such as speed and darkness. */
export const PrinterSettings = ({ change, printer, initialValues, names }: PrinterSettingsProps) => {
  const selected = useAppState(({ selectedPrinter }) => selectedPrinter);
  const design = useAppState(({ labelConfig }) => labelConfig.printerConfig);
  const offered = offeredSettings(printer ?? selected, initialValues ?? design).filter(
    ({ name }) => !names || names.includes(name),
  );
  if (offered.length === 0) return null;
  return (
    <>
      <h3 className="section-heading">Printer Settings</h3>
      {offered.map(({ name, listed, current, textOf, faceOf = String, help }) => {
        const text = (value: unknown) => textOf(String(value));
        return (
          <OrvPopper key={name} disabled={!help} content={help}>
            <ListField
              face={faceOf(text(current))}
              entries={listed.map((value) => ({ value, text: text(value) }))}
              current={listed.find((value) => String(value) === String(current))}
              onChoose={(value) => change(name, value)}
            />
          </OrvPopper>
        );
      })}
    </>
  );
};
