/*
 * Ties remote printing to the application's windows, settings and error boxes. The service is
 * built with callbacks that reach into the application; its own functions then go into the shared
 * startup callbacks, links and window manager, so that cancelled prints, print faults and lost
 * windows find their way back to the command behind them. Commands cut off in an earlier run are
 * looked up first: the service takes that promise as its readiness, and the user is told of them
 * separately.
 */
import { uptime } from 'node:os';
import { join } from 'node:path';
import { isHeadless } from '../../desktop/main/browser';
import { folders } from '../../desktop/main/folders';
import { openExternal } from '../../desktop/main/openExternal';
import { isAbsolute } from '../../lib/paths';
import { listOf, MOST_LISTED } from '../../lib/texts';
import { designNameOf } from '../../model/designName';
import { KIND_PREFIX_SYS } from '../../model/variableKinds';
import { type Command, isOfNetwork, referenceOf } from '../../remote/main/command';
import { type CutOff, cutOffCommands, cutOffsRead, outcomeOf } from '../../remote/main/cutOff';
import { startRemotePrinting } from '../../remote/main/remotePrinting';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import { documentLists } from './documents';
import { ErrorBoxes } from './errorBoxes';
import type { Integrations } from './integrations';
import { type MainContext, showErrorBox, syncSettingsToAll } from './mainContext';
import { checkReadable } from './openDesign';
import { registerRemoteHandlers } from './remoteRequests';
import { makeRunCommand } from './runCommand';

/** Starts what lets other programs print, with the application's windows and settings. */
export const startRemote = (context: MainContext, integrations: Integrations): void => {
  const { links, settings, startupCallbacks, windowManager } = context;
  const errorBoxes = new ErrorBoxes(async (title, text) => {
    await showErrorBox(context, title, text);
    windowManager.endWhenEmpty();
  });
  const cutOff = cutOffCommands(join(folders().userData, 'Requests'));
  const remote = startRemotePrinting({
    isReady: cutOff,
    designs: () => documentLists(settings),
    runCommand: makeRunCommand(context, errorBoxes),
    isEnabled: (setting) => settings.settingValue(setting),
    reportServerFault: (setting, fault) => {
      const name = setting === 'httpEnabled' ? 'httpError' : 'mqttError';
      const known = settings.serverFaults[name];
      // A box opens only when HTTP goes from no fault to a fault. A different text while one is
      // known is logged, stored and sent to the windows without a box, and an empty one clears the
      // entry, so the next HTTP fault opens a box again. MQTT faults open none here.
      if (known === fault) return;
      if (fault) console.warn(`${name}: ${fault}`);
      if (fault && !known && name === 'httpError') void errorBoxes.add('HTTP Error', fault);
      settings.serverFaults[name] = fault;
      syncSettingsToAll(context);
    },
    showErrorBox: (title, text) => void errorBoxes.add(title, text),
    checkReadable: (path) => checkReadable(context, path),
    openPageLayout: (payload) =>
      void windowManager.newWindow({ onNew: (window) => window.send('loadPageLayout', payload) }),
    openExternal: (address) => void openExternal(address),
    setUpIntegration: (token) => void integrations.setUp(token),
  });
  startupCallbacks.switchHTTP = remote.switchHTTP;
  startupCallbacks.switchMQTT = remote.switchMQTT;
  links.handleURLOpen = remote.handleURLOpen;
  links.openBatchFile = remote.openBatchFile;
  registerRemoteHandlers(context, remote, errorBoxes);

  void cutOff.then((commands) => tellCutOff(commands, errorBoxes));

  const failCommands = (commands: readonly Command[], reason: string): void => {
    // Windows that are lost or cancelled while the service is ending fail no command through here.
    if (!remote.isEnding) for (const command of commands) command.fail(reason);
  };
  startupCallbacks.endCommands = remote.end;
  startupCallbacks.printsCancelled = ({ id }) => {
    // Whoever prints by hand has cancelled it himself.
    const others = requestCallbacks.ofWindow(id).filter(({ sender }) => sender !== 'person');
    failCommands(others, 'The print was cancelled in Tavrel.');
  };
  startupCallbacks.printTrouble = ({ id, window, variables, isCommanded }, text) => {
    const row = variables?.[`${KIND_PREFIX_SYS}:$ROW`];
    // Without an absolute path the design counts as "Untitled", so a fault in row 3 is labelled
    // "Untitled, row 3".
    const design = window && isAbsolute(window) ? designNameOf(window) : 'Untitled';
    const label = `${design}${row ? `, row ${row}` : ''}`;
    const command = requestCallbacks.get(id);
    if (command?.sender !== 'person') command?.fail(text);
    // A command from the network has its answer through `fail`, so no box opens for it. Everything
    // else goes on to the box, prints by hand included.
    if (command && isOfNetwork(id)) return;
    // Its sender takes the label for printed.
    if (!command && isCommanded) remote.sendMQTTStatus(text, referenceOf(id));
    void errorBoxes.add('Printing Error', `${label}: ${text}`);
  };
  windowManager.onLost = ({ id }) => {
    // An order goes on in the next window of its design, which also tells what was printed by hand.
    const ofPrograms = requestCallbacks.ofWindow(id).filter(({ isOfProgram }) => isOfProgram);
    for (const [index, { ended, isDrawn, requestRef }] of ofPrograms.entries()) {
      // The length counts down by position: three commands give 3, 2 and 1. One that is already
      // drawn sends nothing but still takes up its place in the count.
      const message = { commanderQueueLength: ofPrograms.length - index };
      if (!isDrawn)
        void ended.then(() => remote.sendMQTTStatus({ lifecycle: 'PRINT_FINISH', message }, requestRef));
    }
    failCommands(ofPrograms, "The design's window closed before it had printed.");
  };
};

/** Nobody else can tell whoever sent them, if that was no program that asks again. */
const tellCutOff = async (commands: readonly CutOff[], errorBoxes: ErrorBoxes): Promise<void> => {
  if (commands.length === 0) return;
  const lines = commands.map((command) => {
    const { design, requestRef, since, plan } = command;
    console.warn(`cut off: ${requestRef} for ${design}: ${outcomeOf(command)}`);
    const own = plan || requestRef.startsWith('request-') ? [] : [requestRef];
    const name = [designNameOf(design!), new Date(since).toLocaleTimeString(), ...own].join(', ');
    // The disk may not have got the last second before.
    const wentOff = since < Date.now() - uptime() * 1000;
    // `uptime()` is in seconds, so the subtraction gives the time of the computer's start. After
    // 600 seconds of running, a command from an hour ago lies before it and gets this sentence;
    // one from five minutes ago does not.
    const more = wentOff ? ' The computer went off then: a few more may have come out.' : '';
    return `${name}: ${outcomeOf(command)}.${more}`;
  });
  // Each command was written to the log above, so the log is complete even where the box shortens
  // the list.
  const whole = lines.length > MOST_LISTED ? ' View > Show Logs has the whole list.' : '';
  const read = errorBoxes.add(
    'Labels Missing',
    `Tavrel ended before it had printed all labels.${whole}\n\n${listOf(lines)}`,
  );
  // Without a display nobody reads it but in the log.
  if (!isHeadless(process.argv)) await read;
  // With a display this waits for the box. A program that ends before then does not get here, and
  // the commands are not marked as read.
  cutOffsRead(commands);
};
