import type { Values } from '../../../lib/values';

const TIMEOUT_MS = 5000;

/**
 * Asks the integration service about the token of a set-up link, or accepts the integration. A failure's text never
 * holds the address: the token stands in it.
 */
export const askService = async (service: string, token: string, accept = false): Promise<Values> => {
  if (!URL.canParse(service)) throw new Error('No integration service is set.');
  const address = `${service.replace(/\/$/, '')}/client/${encodeURIComponent(token)}${accept ? '?accept=true' : ''}`;
  const response = await fetch(address, { signal: AbortSignal.timeout(TIMEOUT_MS) }).catch(() => null);
  if (!response) throw new Error('The integration service does not answer.');
  if (!response.ok) throw new Error(`The integration service refuses the link (HTTP ${response.status}).`);
  const answer = await response.json().catch(() => null);
  if (!answer) throw new Error('The answer of the integration service can not be read.');
  return answer;
};
