import type { Aedes } from 'aedes';

/** Whoever has missed so many messages begins anew. Each label has several. */
const MOST_MISSED = 10_000;

/** What the broker keeps for its clients. Its own types leave that out. */
interface Kept {
  cleanSubscriptions(client: { id: string }): Promise<void>;
  outgoingStream(client: { id: string }): AsyncIterable<object>;
  outgoingClearMessageId(client: { id: string }, message: object): Promise<unknown>;
}

/** Forgets clients that had their messages kept and don't come back for them: those would fill the memory. */
export const forgetLostClients = (broker: Aedes, mostMissed = MOST_MISSED): void => {
  /** How many messages there had been when each of them left, the one that left first at the beginning. */
  const left = new Map<string, number>();
  let published = 0;
  broker.on('client', ({ id }) => left.delete(id));
  broker.on('clientDisconnect', ({ id, clean }) => {
    if (!clean) left.set(id, published);
  });
  broker.on('publish', () => {
    published++;
    for (const [id, before] of left) {
      if (published - before <= mostMissed) return;
      left.delete(id);
      console.info(`MQTTServer forgets ${id}, which has missed ${mostMissed} messages`);
      forget(broker, id).catch((error: Error) => console.error(`MQTTServer forget ${id}: ${error.message}`));
    }
  });
};

const forget = async (broker: Aedes, id: string): Promise<void> => {
  const { persistence } = broker as unknown as { persistence: Kept };
  await persistence.cleanSubscriptions({ id });
  for await (const message of persistence.outgoingStream({ id }))
    await persistence.outgoingClearMessageId({ id }, message);
};
