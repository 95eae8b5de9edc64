/*
 * Shows the resolution and, for the preview printer, a menu to change it. The figure is read from
 * the app state, while the form field supplies nothing but the function that writes a choice. The
 * help opens for each printer, with two more lines for the preview printer.
 */
import { Button, Menu, Text, UnstyledButton } from '@mantine/core';
import { Book, ChevronDown } from 'lucide-react';
import { DPI_HELP } from '../../lib/links';
import { request } from '../../messages/window/messages';
import { DPI_MODE } from '../../model/constants';
import { isPreviewPrinter, printedDpi } from '../../model/labelForPrinter';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice } from '../../widgets/PanelMenu';
import styles from './color.module.css';

/** The resolution at which the label prints. Only the preview printer takes any. */
export const DpiChoice = () => {
  const { change } = useField(DPI_MODE);
  const printer = useAppState(({ selectedPrinter }) => selectedPrinter);
  // With a printer, printedDpi has the last word, so the figure may differ from the label's own
  // dpi. Without one, the label's value shows as it stands.
  const dpi = useAppState(({ labelConfig }) =>
    printer ? printedDpi(printer, labelConfig.dpi) : labelConfig.dpi,
  );
  // False without a printer, which leaves the resolution as plain text. The null check has to come
  // first, because printer.id is read right after it.
  const isPreview = printer !== null && isPreviewPrinter(printer.id);
  // What the menu lists; empty when the printer has no entry for DPI_MODE. These are numbers, and
  // dpi goes through Number before it is compared with them, so a dpi held as the text "300" would
  // still mark 300 as chosen.
  const offered: readonly number[] = printer?.defaultConfig[DPI_MODE] ?? [];
  return (
    <div className={styles.dpi}>
      <OrvPopper
        hoverable
        content={
          <>
            <Text>DPI is "dots per inch" and is a measure of print quality.</Text>
            <Text>Most label printers have a fixed DPI that can not be changed.</Text>
            {isPreview && (
              <>
                <Text>For maximum print quality, this setting should match your printer.</Text>
                <Text>Changing the DPI will require resizing text and barcodes.</Text>
              </>
            )}
            <Button
              color="green"
              fullWidth
              mt="sm"
              leftSection={<Book />}
              onClick={() => request('openLink', DPI_HELP)}
            >
              Learn More
            </Button>
          </>
        }
      >
        <span>
          {isPreview ? (
            <Menu position="bottom-end" width={140}>
              <Menu.Target>
                <UnstyledButton className={styles.dpiFace}>
                  {dpi} DPI
                  <ChevronDown size={14} />
                </UnstyledButton>
              </Menu.Target>
              <Menu.Dropdown>
                {offered.map((value) => (
                  <Choice key={value} isChosen={value === Number(dpi)} onChoose={() => change(value)}>
                    {value} DPI
                  </Choice>
                ))}
              </Menu.Dropdown>
            </Menu>
          ) : (
            `${dpi} DPI`
          )}
        </span>
      </OrvPopper>
    </div>
  );
};
