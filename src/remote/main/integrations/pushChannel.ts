// What an integration needs of a push service. Another service takes another adapter, nothing more.

/** How one computer enters its channel of the push service. */
export interface ChannelCredentials {
  /** The key that the service asks for. */
  readonly subToken: string;
  readonly channel: string;
  /** This computer's name in the channel. */
  readonly userId: string;
}

export interface ChannelMessage {
  readonly publisher: string;
  /** When it was published, in milliseconds. */
  readonly sentAt: number;
  readonly content: unknown;
}

export interface ChannelListener {
  onStatus(status: { readonly connected: boolean; readonly subscribed: boolean }): void;
  /** Hears who is in the channel at each change. */
  onPresence(userIds: ReadonlySet<string>): void;
  onMessage(message: ChannelMessage): void;
}

export interface PushChannel {
  /** Tells the others in the channel what this computer offers, also those who come later. */
  setState(state: unknown): void;
  leave(): void;
}

export type JoinChannel = (credentials: ChannelCredentials, listener: ChannelListener) => PushChannel;
