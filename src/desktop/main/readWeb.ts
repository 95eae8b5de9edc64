const MEGABYTE = 1 << 20;

/** A dead address or an endless answer must not hold up whoever waits for the picture behind it. */
const limits = { ms: 15_000, bytes: 64 * MEGABYTE };

/** The bytes behind an http or https address. */
export const readWeb = async (address: string, { ms, bytes } = limits): Promise<Buffer> => {
  const url = new URL(address);
  if (url.protocol !== 'http:' && url.protocol !== 'https:') {
    throw new Error(`${url.protocol} addresses cannot be read`);
  }
  const response = await fetch(url, { signal: AbortSignal.timeout(ms) });
  if (!response.ok) throw new Error(`${url.host} answered ${response.status} ${response.statusText}`);
  const chunks: Uint8Array[] = [];
  let length = 0;
  for await (const chunk of response.body ?? []) {
    length += chunk.length;
    if (length > bytes) throw new Error(`${url.host} sent more than ${Math.round(bytes / MEGABYTE)} MB`);
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
};
