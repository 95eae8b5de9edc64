/*
 * Holds the table of printer commands with their button texts, colours and help, and narrows it to
 * what one printer can do. offeredCommands looks up each command's key among the capabilities,
 * drops the commands that are missing there, and then decides which groups remain. The table's
 * order is the order on screen.
 */
import type { Values } from '../../lib/values';
import * as keys from '../../model/constants';

export interface PrinterCommand {
  /**
   * Serves both as the key looked up in the capabilities and as the command that is sent, so it
   * must be unique within its group.
   */
  readonly command: string;
  readonly text: string;
  readonly color: 'green' | 'amber' | 'blue' | 'red';
  /** For what is seldom needed. */
  readonly isOutlined?: boolean;
  /** A line each. */
  readonly help: readonly string[];
}

export interface CommandGroup {
  /**
   * Also used as the React key of the group, so no two groups may share a name.
   */
  readonly name: string;
  readonly about?: string;
  readonly commands: readonly PrinterCommand[];
  /** Shows as soon as the printer has any command at all. */
  readonly isConstant: boolean;
}

/**
 * This table is shared and never changed: filtering makes new group objects and leaves these as
 * they are.
 */
const groups: readonly CommandGroup[] = [
  {
    name: 'Calibrate Media',
    about:
      "This will take 5-20 seconds. Once complete, the printer's feed button should eject one full label.",
    isConstant: true,
    commands: [
      {
        command: keys.CMD_CALIBRATE_MEDIA_AUTO,
        text: 'Automatic',
        color: 'green',
        help: ['Let the printer decide. This option works great for most labels.'],
      },
      {
        command: keys.CMD_CALIBRATE_MEDIA_REFLECTIVE,
        text: 'Black-Line or Hole',
        color: 'amber',
        help: [
          'Use this for labels that have a black mark (bar) across the entire label.',
          'Use this option if your labels are not square.',
          'Use this for third-party labels with off-center holes.',
        ],
      },
      {
        command: keys.CMD_CALIBRATE_MEDIA_SEE_THROUGH,
        text: 'See-Through',
        color: 'amber',
        help: ['Use this for labels that have a transparent liner (backing).'],
      },
      {
        command: keys.CMD_GAP_SENSITIVITY_OVERRIDE_1,
        text: 'Gap Override',
        color: 'amber',
        isOutlined: true,
        help: [
          'Only use this option if you experience paper jams.',
          'Clicking once will silently configure the printer. There will be no indication of success.',
          'Recalibrate printer to reset.',
        ],
      },
    ],
  },
  {
    name: 'Control',
    isConstant: false,
    commands: [
      {
        command: keys.CMD_RESUME,
        text: 'Feed Label',
        color: 'blue',
        help: ['Virtually press the feed button. This should eject one label.'],
      },
    ],
  },
  {
    name: 'Reset',
    isConstant: true,
    commands: [
      {
        command: keys.CMD_POWER_ON_RESET,
        text: 'Factory Defaults',
        color: 'red',
        help: ['Restore factory defaults.'],
      },
      {
        command: keys.CMD_NETWORK_RESET,
        text: 'Network Defaults',
        color: 'red',
        help: ['Restore network defaults.'],
      },
      {
        command: keys.CMD_MEMORY_RESET,
        text: 'Erase Memory',
        color: 'red',
        help: ['Erase all files saved to printer memory.'],
      },
    ],
  },
];

/** The commands that a printer's capabilities offer, in their groups. */
export const offeredCommands = (capabilities: Values): readonly CommandGroup[] => {
  // With only CMD_RESUME among the capabilities, this gives an empty Calibrate Media, Control with
  // Feed Label and an empty Reset. All three are then returned, as the empty two are constant.
  const offered = groups.map((group) => ({
    ...group,
    commands: group.commands.filter(({ command }) => capabilities[command]),
  }));
  // Has to come before the filter below, which would let constant groups through even for a
  // printer without a single command.
  if (offered.every(({ commands }) => commands.length === 0)) return [];
  // With only CMD_CALIBRATE_MEDIA_AUTO, Control is dropped while Reset stays without commands.
  // Callers must therefore cope with empty groups.
  return offered.filter(({ isConstant, commands }) => isConstant || commands.length > 0);
};
