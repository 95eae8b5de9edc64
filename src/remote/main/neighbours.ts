import { readFile } from 'node:fs/promises';
import type { Socket } from 'node:net';
import { userInfo } from 'node:os';

// On a terminal server several people run this program, and only one of them gets its ports. The others tell it that
// they wait: what their accounts ask for is meant for their own designs, which often have the same names.

export const NeighbourPath = '/api/v1/neighbour';

const neighbours = new Set<number>();

/** Notes that the account at the other end has a program of its own, and says whose program this one is. */
export const meetNeighbour = async (socket: Socket | undefined): Promise<string> => {
  const account = await accountOf(socket);
  if (account !== null && account !== process.getuid?.()) neighbours.add(account);
  return ownName();
};

/** Why this program does nothing for the account at the other end of a connection; null where it does. */
export const neighbourFault = async (socket: Socket | undefined): Promise<string | null> => {
  if (neighbours.size === 0) return null;
  const account = await accountOf(socket);
  if (account === null || !neighbours.has(account)) return null;
  return `This is the Tavrel of ${ownName()}, so nothing was printed. Start your own one with another port (TAVREL_HTTP_PORT, TAVREL_MQTT_PORT), and ask it there.`;
};

/** Tells the program that has the port that this one waits for it. Answers whose it is, if it is one of ours. */
export const greetNeighbour = async (httpPort: number): Promise<string | null> => {
  try {
    const address = `http://127.0.0.1:${httpPort}${NeighbourPath}`;
    const answer = await fetch(address, { method: 'POST', signal: AbortSignal.timeout(2000) });
    const { user } = (await answer.json()) as { user?: unknown };
    return typeof user === 'string' ? user : null;
  } catch {
    // Another kind of program.
    return null;
  }
};

const ownName = (): string => {
  try {
    return userInfo().username;
  } catch {
    return `account ${process.getuid?.()}`;
  }
};

/** The account whose program is at the other end; null for one on another computer. Only Linux tells it. */
const accountOf = async (socket: Socket | undefined): Promise<number | null> => {
  if (process.platform !== 'linux' || !socket) return null;
  const { remotePort, localPort } = socket;
  const tables = ['/proc/net/tcp', '/proc/net/tcp6'].map((path) => readFile(path, 'utf8').catch(() => ''));
  for (const line of (await Promise.all(tables)).join('').split('\n')) {
    const [, own = '', other = '', , , , , account] = line.trim().split(/\s+/);
    if (portOf(own) === remotePort && portOf(other) === localPort) return Number(account);
  }
  return null;
};

const portOf = (address: string): number => Number.parseInt(address.slice(address.indexOf(':') + 1), 16);
