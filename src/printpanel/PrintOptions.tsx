/*
 * Lays out the scrolling part of the Print tab as a fixed run of sections. It passes on just two
 * things: the form's change function to the printer settings, and the selected printer to its
 * commands. The other sections get no props from here. It has to stand inside a FormScope, as it
 * does in PrintPage, because the form's values are taken from there.
 */
import { useAppState } from '../widgets/appStore';
import { useFormValues } from '../widgets/form/FormScope';
import { ColorArea } from './color/ColorArea';
import { DpiChoice } from './color/DpiChoice';
import { PrinterCommands } from './commands/PrinterCommands';
import { ModeSwitch } from './output/ModeSwitch';
import { SaveFiles } from './output/SaveFiles';
import styles from './PrintPage.module.css';
import { PageSettings } from './pageSettings/PageSettings';
import { PrinterSettings } from './settings/PrinterSettings';
import { SheetSection } from './sheet/SheetSection';
import { PositionTuning } from './tuning/PositionTuning';

/** How to print, section by section; each shows what applies to the printer and the design. */
export const PrintOptions = () => {
  const { change } = useFormValues();
  // Null while no printer is chosen: the commands are then left out, and the other sections still
  // render.
  const printer = useAppState(({ selectedPrinter }) => selectedPrinter);
  return (
    <div className={styles.options}>
      <div className="section-heading">
        <h3>Configuration</h3>
        <DpiChoice />
      </div>
      <ModeSwitch />
      <SheetSection />
      <ColorArea />
      <PrinterSettings change={change} />
      <PageSettings />
      <PositionTuning />
      <SaveFiles />
      {printer && <PrinterCommands printer={printer} popup />}
    </div>
  );
};
