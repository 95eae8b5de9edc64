import { connect } from 'mqtt';
import type { JoinChannel } from './pushChannel';

/**
 * Channels on an MQTT broker. Messages come on CHANNEL/messages/PUBLISHER; whoever is in the channel keeps its state
 * on CHANNEL/present/USER, from where the broker removes it when the connection breaks. That nobody publishes under
 * another's name is up to the broker's rights.
 */
export const joinMqttChannel =
  (address: string): JoinChannel =>
  ({ subToken, channel, userId }, { onStatus, onPresence, onMessage }) => {
    const ownPresence = `${channel}/present/${userId}`;
    const client = connect(address, {
      username: userId,
      password: subToken,
      will: { topic: ownPresence, payload: Buffer.alloc(0), qos: 1, retain: true },
    });
    const present = new Set<string>();
    let state = '{}';
    const publishState = () => client.publish(ownPresence, state, { qos: 1, retain: true });

    client.on('connect', async () => {
      // Who left while the connection was broken can't be heard any more.
      present.clear();
      onStatus({ connected: true, subscribed: false });
      onPresence(present);
      try {
        await client.subscribeAsync([`${channel}/messages/+`, `${channel}/present/+`], { qos: 1 });
        onStatus({ connected: true, subscribed: true });
        publishState();
      } catch (error) {
        console.error(`integration channel ${channel}: ${(error as Error).message}`);
      }
    });
    client.on('close', () => onStatus({ connected: false, subscribed: false }));
    client.on('error', (error) => console.error(`integration channel ${channel}: ${error.message}`));
    client.on('message', (topic, payload) => {
      const [, kind, user = ''] = topic.split('/');
      if (kind === 'present') {
        if (payload.length > 0) present.add(user);
        else present.delete(user);
        onPresence(present);
        return;
      }
      try {
        onMessage({ publisher: user, sentAt: Date.now(), content: JSON.parse(payload.toString()) });
      } catch (error) {
        console.error(`integration channel ${channel}: unreadable message: ${(error as Error).message}`);
      }
    });
    return {
      setState: (next) => {
        state = JSON.stringify(next);
        if (client.connected) publishState();
      },
      leave: () => {
        client.removeAllListeners('close');
        if (client.connected) client.publish(ownPresence, '', { qos: 1, retain: true });
        client.end();
      },
    };
  };
