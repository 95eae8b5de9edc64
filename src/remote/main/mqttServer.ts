import { createServer, type Socket } from 'node:net';
import { Aedes } from 'aedes';
import { MOST_COMMAND_BYTES } from '../command';
import { SwitchedServer } from './switchedServer';

/** Delivered exactly once. */
const MqttQos = 2;

/** How long clients have for the messages with which the program ends. */
const LAST_MESSAGES_MS = 300;

/** How much may wait for a client that has stopped reading. */
const MOST_UNREAD_BYTES = 2 * MOST_COMMAND_BYTES;

/** Hears every message that a client publishes, and whether the client has delivered it before. */
export type OnPublish = (topic: string, message: Uint8Array, isRedelivered: boolean) => void;

/** The local MQTT broker. The program publishes on it from within and so needs no connection of its own. */
export class MQTTServer extends SwitchedServer {
  onPublish: OnPublish = () => {};
  private readonly broker = new Aedes();

  constructor(port: number) {
    super(
      'MQTTServer',
      port,
      createServer((socket) => {
        neverWait(socket);
        this.broker.handle(socket);
      }),
    );
    void this.broker.listen();
    this.broker.on('client', () => this.logClients('connect'));
    this.broker.on('clientDisconnect', () => this.logClients('disconnect'));
    this.broker.on('publish', ({ topic, payload, dup }, client) => {
      if (client) this.onPublish(topic, payload as Buffer, dup);
    });
  }

  override stop(): void {
    super.stop();
    this.disconnectAll();
  }

  /** Its clients stay connected as long as they can: they hear the last messages. */
  override end(): Promise<void> {
    return super.end(this.listening ? LAST_MESSAGES_MS : 0);
  }

  /** Does nothing while the broker is switched off. */
  publish(topic: string, message: string): void {
    if (!this.listening) return;
    const packet = {
      cmd: 'publish',
      topic,
      payload: message,
      qos: MqttQos,
      retain: false,
      dup: false,
    } as const;
    this.broker.publish(packet, (error) => {
      if (error) console.error(`MQTTServer publish ${topic}: ${error.message}`);
    });
  }

  private logClients(event: string): void {
    console.info(`MQTTServer ${event} (${this.broker.connectedClients} clients)`);
  }
}

/** The broker would deliver to all others only once a client has read: nobody waits for one, and one that has stopped is let go. */
const neverWait = (socket: Socket): void => {
  const write = socket.write.bind(socket) as (...args: unknown[]) => boolean;
  socket.write = (...args: unknown[]): boolean => {
    write(...args);
    if (socket.writableLength > MOST_UNREAD_BYTES) {
      console.warn(`MQTTServer lets a client go that does not read: ${socket.remoteAddress}`);
      socket.destroy();
    }
    return true;
  };
};
