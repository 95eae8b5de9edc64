import { type BatchFileHost, tryOpenBatchFileAtPath } from './batchFile';
import type { CommandRoad, SendMQTTStatus } from './commandRoad';
import { openPrintsWritten } from './cutOff';
import { makeQueuePayload, type RunCommand } from './handOver';
import { makeOnCommand } from './httpCommands';
import { makeOnPublish } from './mqttCommands';
import type { MQTTServer } from './mqttServer';
import { statusPublisher } from './mqttStatus';
import { enforceNoFileOnlyDesign, type KnownDesigns } from './pinnedDesign';
import { serverPorts } from './ports';
import { requestCallbacks } from './requestCallbacks';
import type { SwitchedServer } from './switchedServer';
import { type HandleURL, type LinkHost, makeHandleURL } from './urlOpener';

/** The settings by which the user switches the servers. */
type ServerSetting = 'httpEnabled' | 'mqttEnabled';

/** What remote printing needs of the application. */
export interface RemoteHost extends LinkHost, BatchFileHost {
  designs(): KnownDesigns;
  runCommand: RunCommand;
  isEnabled(setting: ServerSetting): boolean;
  /** Settles when it is known what earlier runs have printed: until then no program is heard. */
  readonly isReady?: Promise<unknown>;
  /** Hears what a server waits for, and null when it waits for nothing any more. */
  reportServerFault(setting: ServerSetting, fault: string | null): void;
}

export interface RemotePrinting {
  switchHTTP(enabled: boolean): void;
  switchMQTT(enabled: boolean): void;
  handleURLOpen: HandleURL;
  openBatchFile(path: string): Promise<boolean | null>;
  readonly sendMQTTStatus: SendMQTTStatus;
  /** Set while the program ends: what becomes of the commands is told at last, and all at once. */
  readonly isEnding: boolean;
  /** Takes no more commands. Once nothing prints any more, tells all who wait which of their labels have come out. */
  end(printed: Promise<unknown>): Promise<void>;
}

const ENDING = 'Tavrel is being closed, and prints nothing any more';
const ENDED = 'Tavrel was closed';

/** Lets other programs print, by every road that the user has opened. */
export const startRemotePrinting = (host: RemoteHost): RemotePrinting => {
  let broker: MQTTServer | undefined;
  const servers: SwitchedServer[] = [];
  let isEnding = false;
  const sendMQTTStatus = statusPublisher(
    (topic, message) => broker?.publish(topic, message),
    () => broker?.listening ?? false,
  );
  const road: CommandRoad = {
    resolveDesign: (payload) => {
      if (isEnding) throw new Error(ENDING);
      return enforceNoFileOnlyDesign(payload, host.designs());
    },
    queuePayload: makeQueuePayload(host.runCommand, sendMQTTStatus),
    sendMQTTStatus,
  };
  const handleURLOpen = makeHandleURL(road, host);

  // Most users never switch the servers on: what they are made of is loaded only then.
  const switchHTTP = makeSwitch('HTTP', host, async () => {
    const { HTTPServer } = await import('./httpServer');
    const server = new HTTPServer(serverPorts().httpPort);
    servers.push(server);
    server.onCommand = makeOnCommand(road);
    return server;
  });
  const switchMQTT = makeSwitch('MQTT', host, async () => {
    const { MQTTServer } = await import('./mqttServer');
    const server = new MQTTServer(serverPorts().mqttPort);
    servers.push(server);
    server.onPublish = makeOnPublish(road);
    broker = server;
    return server;
  });
  if (host.isEnabled('mqttEnabled')) switchMQTT(true);
  if (host.isEnabled('httpEnabled')) switchHTTP(true);

  return {
    switchHTTP,
    switchMQTT,
    handleURLOpen,
    openBatchFile: (path) => tryOpenBatchFileAtPath(handleURLOpen, path, host),
    sendMQTTStatus,
    get isEnding() {
      return isEnding;
    },
    end: async (printed) => {
      isEnding = true;
      await printed;
      for (const command of requestCallbacks.ofNetwork()) {
        const { outcome } = command;
        command.callback({ error: new Error(outcome ? `${ENDED}. ${outcome}.` : ENDED) });
      }
      await Promise.all([openPrintsWritten(), ...servers.map((server) => server.end())]);
    },
  };
};

/** Switches a server, which is made when it is first switched on. */
const makeSwitch = (
  name: 'HTTP' | 'MQTT',
  host: RemoteHost,
  make: () => Promise<SwitchedServer>,
): ((enabled: boolean) => void) => {
  const setting = name === 'HTTP' ? 'httpEnabled' : 'mqttEnabled';
  let made: Promise<SwitchedServer> | undefined;
  const makeOnce = async (): Promise<SwitchedServer> => {
    await host.isReady;
    const server = await make();
    server.onListening = (_, error) =>
      host.reportServerFault(setting, error ? listeningFault(error, name, server.port) : null);
    return server;
  };
  return async (enabled) => {
    console.info(`${name} ${enabled ? 'Starting' : 'Stopping'}`);
    if (!enabled && !made) return;
    made ??= makeOnce();
    const server = await made;
    if (enabled) return server.start();
    server.stop();
    host.reportServerFault(setting, null);
  };
};

const listeningFault = ({ message, code }: NodeJS.ErrnoException, name: string, port: number): string => {
  const fault =
    code === 'EADDRINUSE'
      ? `Address in use. Is another ${name} server running on this computer?`
      : `${message}.`;
  return `${fault} Tavrel tries port ${port} again until it can have it.`;
};
