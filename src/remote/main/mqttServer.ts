import { createServer, type Socket } from 'node:net';
import { Aedes } from 'aedes';
import { limitRetained, neverWait } from './brokerMemory';
import { forgetLostClients } from './lostClients';
import { neighbourFault } from './neighbours';
import { SwitchedServer } from './switchedServer';

/** How the protocol says it. */
const NOT_AUTHORIZED = 5;

/** Delivered exactly once. */
const MqttQos = 2;

/** How long clients have for the messages with which the program ends. */
const LAST_MESSAGES_MS = 300;

/** Hears every message that a client publishes, and whether the client has delivered it before. */
export type OnPublish = (topic: string, message: Uint8Array, isRedelivered: boolean) => void;

/** The local MQTT broker. The program publishes on it from within and so needs no connection of its own. */
export class MQTTServer extends SwitchedServer {
  onPublish: OnPublish = () => {};
  private readonly broker = new Aedes({
    authenticate: async ({ conn }, _name, _password, done) => {
      const fault = await neighbourFault(conn as Socket);
      if (fault) console.warn('MQTTServer refuses a client of a user who has a program of his own');
      done(fault ? Object.assign(new Error(fault), { returnCode: NOT_AUTHORIZED }) : null, !fault);
    },
  });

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
    forgetLostClients(this.broker);
    limitRetained(this.broker);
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
