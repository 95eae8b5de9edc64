import type { Socket } from 'node:net';
import type { Aedes } from 'aedes';
import { MOST_COMMAND_BYTES } from '../command';

/** How much may wait for a client that has stopped reading. */
const MOST_UNREAD_BYTES = 2 * MOST_COMMAND_BYTES;

/**
 * Lets nobody wait for a client that reads slowly: the broker would deliver to all others only once it has read. One that
 * has stopped is let go.
 */
export const neverWait = (socket: Socket, mostUnread = MOST_UNREAD_BYTES): void => {
  const write = socket.write.bind(socket) as (...args: unknown[]) => boolean;
  socket.write = (...args: unknown[]): boolean => {
    write(...args);
    if (socket.writableLength > mostUnread) {
      console.warn(`MQTTServer lets a client go that does not read: ${socket.remoteAddress}`);
      socket.destroy();
    }
    return true;
  };
};

/** All messages together that the broker keeps for clients to come. */
const MOST_RETAINED_BYTES = 2 * MOST_COMMAND_BYTES;
/** What even an empty message takes. */
const MESSAGE_BYTES = 500;

/** Refuses what would fill the memory. Its client is disconnected: this protocol has no other answer. */
export const limitRetained = (broker: Aedes, mostRetained = MOST_RETAINED_BYTES): void => {
  const retained = new Map<string, number>();
  let total = 0;
  const { authorizePublish } = broker;
  /** An empty message takes the one that is kept away. */
  const hasRoom = (topic: string, length: number): boolean => {
    const bytes = length && length + topic.length + MESSAGE_BYTES;
    const change = bytes - (retained.get(topic) ?? 0);
    if (change > 0 && total + change > mostRetained) return false;
    total += change;
    if (bytes) retained.set(topic, bytes);
    else retained.delete(topic);
    return true;
  };
  broker.authorizePublish = (client, packet, done) => {
    const { topic, payload, retain } = packet;
    if (!retain || hasRoom(topic, payload.length)) return authorizePublish.call(broker, client, packet, done);
    console.warn(
      `MQTTServer refuses a message, since it keeps too many: ${JSON.stringify(topic.slice(0, 100))}`,
    );
    done(new Error('Too many messages are retained'));
  };
};
