import type { MqttClient } from 'mqtt';
import type { ChannelCredentials } from './channel';

const RECONNECT_MS = 2000;

/** The library would speak to any other address without encryption. */
const ADDRESS = /^(mqtt|ws)s?:\/\/./;

interface PushEvents {
  /** A message, by whom, and the service's time token: a decimal text in units of 100 ns since 1970. */
  onMessage(message: unknown, publisher: string, timetoken: string): void;
  onPresence(userId: string, isPresent: boolean): void;
  /** The connection has come or gone, and with it what is heard of the channel. */
  onConnection(connected: boolean, subscribed: boolean): void;
}

/**
 * One channel of the push service, spoken to over MQTT. Who is on the channel keeps a message under
 * CHANNEL/presence/USER, which holds its state and goes with its connection; what a user publishes stands under
 * CHANNEL/message/USER, where the service lets nobody else write.
 */
export class PushClient {
  private readonly present = new Set<string>();
  private state: unknown = {};
  private client?: MqttClient;
  private lastFault = '';
  private isStopped = false;

  constructor(
    private readonly credentials: ChannelCredentials,
    private readonly events: PushEvents,
  ) {}

  /** Most users have no integration: the library is loaded for the first one. */
  async start(address: string): Promise<void> {
    if (!ADDRESS.test(address))
      throw new Error('The address of the push service begins with mqtts:// or wss://.');
    const { connect } = await import('mqtt');
    if (this.isStopped) return;
    const { subToken, userId } = this.credentials;
    const client = connect(address, {
      clientId: userId,
      username: userId,
      password: subToken,
      // The service keeps for us what is published while the connection is lost.
      clean: false,
      resubscribe: false,
      reconnectPeriod: RECONNECT_MS,
      reconnectOnConnackError: true,
      will: { topic: this.ownTopic, payload: Buffer.alloc(0), qos: 1, retain: true },
    });
    this.client = client;
    client.on('connect', () => this.join(client));
    client.on('close', () => this.isStopped || this.events.onConnection(false, false));
    client.on('message', (topic, payload) => this.receive(topic, payload.toString()));
    client.on('error', ({ message }) => this.logFault(message));
  }

  isPresent(userId: string): boolean {
    return this.present.has(userId);
  }

  /** Tells the others on the channel. */
  setState(state: unknown): void {
    this.state = state;
    if (this.client?.connected) this.publishState(JSON.stringify(state));
  }

  stop(): void {
    this.isStopped = true;
    const { client } = this;
    if (!client) return;
    if (client.connected) {
      this.publishState('');
      client.unsubscribe([...this.topics]);
    }
    client.end(!client.connected);
  }

  private get ownTopic(): string {
    return `${this.credentials.channel}/presence/${this.credentials.userId}`;
  }

  private get topics(): readonly string[] {
    const { channel } = this.credentials;
    return [`${channel}/message/+`, `${channel}/presence/+`];
  }

  private publishState(state: string): void {
    this.client?.publish(this.ownTopic, state, { qos: 1, retain: true });
  }

  private join(client: MqttClient): void {
    this.lastFault = '';
    this.present.clear();
    this.publishState(JSON.stringify(this.state));
    this.events.onConnection(true, false);
    client.subscribe([...this.topics], { qos: 1 }, (error) => {
      if (error) this.logFault(error.message);
      else if (client.connected) this.events.onConnection(true, true);
    });
  }

  private receive(topic: string, text: string): void {
    const [, kind, userId = ''] = topic.split('/');
    if (kind === 'presence') {
      if (text) this.present.add(userId);
      else this.present.delete(userId);
      this.events.onPresence(userId, text !== '');
      return;
    }
    try {
      const { message, timetoken } = JSON.parse(text);
      this.events.onMessage(message, userId, String(timetoken));
    } catch {
      console.warn(`push service: a message of ${userId} can not be read`);
    }
  }

  /** Each attempt to connect fails with the same text. */
  private logFault(fault: string): void {
    if (fault !== this.lastFault) console.error(`push service: ${fault}`);
    this.lastFault = fault;
  }
}
