import type { AppIntegrationRecord } from '../../../model/records';

/** What opens an integration's channel on the push service. */
export interface ChannelCredentials {
  readonly subToken: string;
  readonly channel: string;
  /** This computer on the channel. */
  readonly userId: string;
}

/** They become part of topics and folder names. */
const ID = /^[A-Za-z0-9.-]+$/;
const USER_ID = /^[\w.-]*machine_[\w.-]*$/;

export const isId = (id: unknown): id is string => typeof id === 'string' && ID.test(id);

export const channelOf = ({ integration, client }: AppIntegrationRecord): string =>
  `ch_${integration?.id}_${client?.id}`;

/** The credentials stand in the token's second part, as in any JSON web token. Null when they aren't for this record. */
export const readCredentials = (record: AppIntegrationRecord): ChannelCredentials | null => {
  const payload = parse(Buffer.from(record.token?.split('.')[1] ?? '', 'base64url').toString());
  const { subToken, channel, userId } = payload ?? {};
  const isOwn = channel === channelOf(record) && isId(record.integration?.id) && isId(record.client?.id);
  if (!isOwn || typeof subToken !== 'string' || !USER_ID.test(String(userId))) return null;
  return { subToken, channel, userId: String(userId) };
};

/** The text of the failure would hold a piece of the secret. */
const parse = (text: string): Readonly<Record<string, unknown>> | null => {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
};

/** The others on the channel are named after this computer. */
export const peerId = (userId: string, peer: 'browser' | 'integration'): string =>
  userId.replace('machine_', `${peer}_`);
