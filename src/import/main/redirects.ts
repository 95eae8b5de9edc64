// Services send a download from one address to the next, and expect their cookies back on the way.

const MOST_REQUESTS = 10;

export interface Chain {
  readonly responses: readonly Response[];
  /** The address of each response. */
  readonly urls: readonly string[];
}

/** Follows the link to its file, whose response comes last. A server that refuses it has the last word. */
export const followRedirects = async (
  link: string,
  headers: Readonly<Record<string, string>>,
  signal: AbortSignal,
): Promise<Chain> => {
  const responses: Response[] = [];
  const urls: string[] = [];
  const cookies: Cookie[] = [];
  let url = link;
  while (responses.length < MOST_REQUESTS) {
    const sent = cookies.filter((cookie) => belongsTo(cookie, url)).map(({ text }) => text);
    const all = sent.length > 0 ? { ...headers, Cookie: sent.join('; ') } : headers;
    const response = await fetch(url, { headers: all, redirect: 'manual', signal });
    responses.push(response);
    urls.push(url);
    cookies.push(...response.headers.getSetCookie().map((header) => readCookie(header, url)));
    if (response.status < 300 || response.status >= 400) return { responses, urls };
    await response.body?.cancel();
    const location = response.headers.get('Location');
    if (!location) throw new Error(`Redirect response (${response.status}) missing Location header`);
    url = new URL(location, url).href;
  }
  throw new Error(`Too many redirects (max: ${MOST_REQUESTS})`);
};

interface Cookie {
  readonly text: string;
  readonly host: string;
  /** Whether the hosts below it get the cookie, too. */
  readonly isForSubdomains: boolean;
}

/** What one service sets is no business of the next. */
const belongsTo = ({ host, isForSubdomains }: Cookie, url: string): boolean => {
  const { hostname } = new URL(url);
  return hostname === host || (isForSubdomains && hostname.endsWith(`.${host}`));
};

const readCookie = (header: string, url: string): Cookie => {
  const [text = '', ...attributes] = header.split(';');
  const { hostname } = new URL(url);
  const [, domain = ''] = attributes.map((part) => /^\s*domain=\.?(.*?)\s*$/i.exec(part)).find(Boolean) ?? [];
  const host = domain.toLowerCase();
  // A server speaks for its own domain only, and never for all of ".com".
  const isOwn = host.includes('.') && (hostname === host || hostname.endsWith(`.${host}`));
  return { text, host: isOwn ? host : hostname, isForSubdomains: isOwn };
};
