/*
 * Offers a printer's commands in a popup that opens on a click. The trigger turns into a red
 * button while the printer reports an error, but the popup still shows the commands if there are
 * any; the error text takes their place only when there are none.
 */
import { ActionIcon, Button } from '@mantine/core';
import { Settings } from 'lucide-react';
import type { PrinterRecord } from '../../model/records';
import { offeredCommands } from '../../printpanel/commands/commandGroups';
import { PrinterCommands } from '../../printpanel/commands/PrinterCommands';
import { OrvPopper } from '../../widgets/OrvPopper';

/** Opens what the printer can be told to do; red while it reports an error. */
export const PrinterCommandsButton = ({ printer, color }: { printer: PrinterRecord; color: string }) => {
  const hasCommands = offeredCommands(printer.defaultConfig).length > 0;
  // Without commands and without an error the popup would be empty, so no button is drawn.
  if (!hasCommands && !printer.error) return null;
  // Names the icon button, which has no text of its own. The error button is read by its caption
  // instead.
  const label = `Commands of ${printer.nickname || printer.name}`;
  const icon = <Settings />;
  return (
    <OrvPopper
      on="click"
      position="bottom left"
      content={hasCommands ? <PrinterCommands printer={printer} /> : <span>{printer.error}</span>}
    >
      {printer.error ? (
        <Button color="red" radius="xl" leftSection={icon}>
          Error
        </Button>
      ) : (
        <ActionIcon variant="outline" radius="xl" color={color} aria-label={label}>
          {icon}
        </ActionIcon>
      )}
    </OrvPopper>
  );
};
