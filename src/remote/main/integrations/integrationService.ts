import type { Values } from '../../../lib/values';
import type { ChannelCredentials } from './pushChannel';

const TIMEOUT_MS = 5000;

export interface IntegrationSetup {
  readonly integration: Values;
  readonly client: Values;
  readonly otp?: string;
  readonly token?: string;
}

/** Asks the service what a setup token stands for; with `accept` the integration is the user's from then on. */
export type AskService = (token: string, accept?: boolean) => Promise<IntegrationSetup | null>;

export const askIntegrationService =
  (address: string): AskService =>
  async (token, accept = false) => {
    const url = `${address}/setup/${encodeURIComponent(token)}${accept ? '?accept=true' : ''}`;
    const response = await fetch(url, { signal: AbortSignal.timeout(TIMEOUT_MS) });
    if (!response.ok) throw new Error(`The integration service answers ${response.status}`);
    const setup = (await response.json()) as IntegrationSetup | null;
    return setup?.integration?.id && setup.client?.id ? setup : null;
  };

/**
 * The credentials in an acceptance token: Base64 of their JSON text. Channel and user name folders on this
 * computer, so they hold nothing else than the service's own ids.
 */
export const readCredentials = (
  token: string,
  integrationId: string,
  clientId: string,
): ChannelCredentials => {
  const { subToken, channel, userId } = JSON.parse(Buffer.from(token, 'base64').toString('utf8'));
  if (typeof subToken !== 'string' || !/^\w[\w-]*$/.test(userId))
    throw new Error('The acceptance token holds no credentials');
  if (channel !== `ch_${integrationId}_${clientId}` || !/^[\w-]+$/.test(channel))
    throw new Error('The acceptance token is for another channel');
  return { subToken, channel, userId };
};
