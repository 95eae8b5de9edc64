import { makeQueuePayload, type RunCommand } from './handOver';
import { makeOnCommand } from './httpCommands';
import { HTTPServer } from './httpServer';
import { enforceNoFileOnlyDesign, type KnownDesigns } from './pinnedDesign';

/** What remote printing needs of the application. */
export interface RemoteHost {
  designs(): KnownDesigns;
  runCommand: RunCommand;
  showErrorBox(title: string, text: string): void;
  /** Whether the user has a server switched on. */
  isEnabled(server: 'httpEnabled' | 'mqttEnabled'): boolean;
  /** Stores whether a server listens, and shows it in every window. */
  reportListening(server: 'httpEnabled' | 'mqttEnabled', listening: boolean): void;
}

export interface RemotePrinting {
  switchHTTP(enabled: boolean): void;
}

/** Lets other programs print, by every road that the user has opened. */
export const startRemotePrinting = (host: RemoteHost): RemotePrinting => {
  const sendMQTTStatus = (status: unknown) => console.info(`sendMQTTStatus no-op: ${JSON.stringify(status)}`);
  const road = {
    resolveDesign: (payload: object) => enforceNoFileOnlyDesign(payload, host.designs()),
    queuePayload: makeQueuePayload(host.runCommand, sendMQTTStatus),
  };

  const http = new HTTPServer(Number(process.env.TAVREL_HTTP_PORT) || undefined);
  http.onCommand = makeOnCommand(road);
  http.onListening = (listening, error) => {
    host.reportListening('httpEnabled', listening);
    if (error) host.showErrorBox('HTTP Error', listeningFault(error, 'HTTP'));
  };
  const switchHTTP = (enabled: boolean): void => {
    console.info(enabled ? 'HTTP Starting' : 'HTTP Stopping');
    if (enabled) http.start();
    else http.stop();
  };
  if (host.isEnabled('httpEnabled')) switchHTTP(true);
  return { switchHTTP };
};

const listeningFault = ({ message }: Error, server: string): string =>
  message.includes('EADDRINUSE')
    ? `Address in use. Is another ${server} server running on this computer?`
    : message;
