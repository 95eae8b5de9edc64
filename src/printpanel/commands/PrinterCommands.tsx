/*
 * Shows the commands that a printer can carry out as buttons, and sends the clicked one through
 * the store. What is offered comes from offeredCommands, fed with the printer's default config.
 * The groups are either laid open with their headings or each tucked into a popup behind a button,
 * and both forms use the same Commands list and the same send function. Only the open form also
 * shows the printer's error, with a button to resume.
 */
import { Button, Text } from '@mantine/core';
import { TriangleAlert } from 'lucide-react';
import { CMD_RESUME } from '../../model/constants';
import type { PrinterRecord } from '../../model/records';
import { submitPrintCommand } from '../../printjobs/printerCommands';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { type CommandGroup, offeredCommands } from './commandGroups';
import styles from './PrinterCommands.module.css';

interface PrinterCommandsProps {
  readonly printer: PrinterRecord;
  /** Each group opens from a button of its own; without it all lie open. */
  readonly popup?: boolean;
}

/** Has a printer calibrate its media, feed a label or reset itself, at the first click. */
export const PrinterCommands = ({ printer, popup = false }: PrinterCommandsProps) => {
  const { dispatch } = useAppStore();
  // The default config doubles as the list of capabilities: a command is offered when its key
  // holds a truthy value there. The Resume button tests the same key as Feed Label, so both can be
  // visible at once and send the same command.
  const groups = offeredCommands(printer.defaultConfig);
  // Hooks have to stay above this return, because React needs the same hooks in each render.
  if (groups.length === 0) return null;
  // The command goes to the printer from the props, whichever one is selected in the app state.
  const send = (command: string) => dispatch(submitPrintCommand(printer, command));
  return (
    <div>
      {!popup && printer.error && (
        <div className={styles.error}>
          <TriangleAlert size={20} />
          <span>{printer.error}</span>
          {printer.defaultConfig[CMD_RESUME] && (
            <Button size="xs" color="amber" onClick={() => send(CMD_RESUME)}>
              Resume
            </Button>
          )}
        </div>
      )}
      <h3 className="section-heading">Commands</h3>
      <div className={styles.groups}>
        {groups.map((group) => {
          const { name, commands } = group;
          if (!popup)
            return (
              <section key={name} className={styles.group} data-group={name}>
                <Text fw={600}>{name}</Text>
                <Commands group={group} size="xs" send={send} />
              </section>
            );
          // A constant group can arrive without commands. Its button then stays in place but is
          // disabled, along with the popup.
          return (
            <OrvPopper
              key={name}
              // A finger has no other way in.
              on={['click', 'hover']}
              hoverable
              disabled={commands.length === 0}
              content={<Commands group={group} size="sm" send={send} />}
            >
              <Button variant="default" px={8} disabled={commands.length === 0}>
                {name}
              </Button>
            </OrvPopper>
          );
        })}
      </div>
    </div>
  );
};

interface CommandsProps {
  readonly group: CommandGroup;
  readonly size: 'xs' | 'sm';
  readonly send: (command: string) => void;
}

const Commands = ({ group: { about, commands }, size, send }: CommandsProps) => {
  // In the open form, an empty group keeps its heading but drops the description along with the
  // buttons.
  if (commands.length === 0) return null;
  // A single help line is passed on as it is. Several become paragraphs keyed by their own text,
  // so the lines of one command must differ from each other.
  return (
    <div className={styles.commands}>
      {about && <Text>{about}</Text>}
      {commands.map(({ command, text, color, isOutlined, help }) => (
        <OrvPopper
          key={command}
          content={help.length === 1 ? help[0] : help.map((line) => <Text key={line}>{line}</Text>)}
        >
          <Button
            fullWidth
            size={size}
            color={color}
            variant={isOutlined ? 'outline' : 'filled'}
            c={isOutlined ? 'gray.9' : undefined}
            onClick={() => send(command)}
          >
            {text}
          </Button>
        </OrvPopper>
      ))}
    </div>
  );
};
