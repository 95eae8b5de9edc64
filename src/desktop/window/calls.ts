/** The address behind which the main process carries out one operation for this page. */
export const desktopUrl = (operation: string, values: Readonly<Record<string, unknown>> = {}): string => {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(values)) query.set(name, String(value));
  return `/desktop/${operation}?${query}`;
};

/** The browser hands a request over as one text, more than twice as long; a longer one could not be read. */
export const MOST_BYTES = 200 * 1024 * 1024;

/** Why the system refused something, in a sentence that names the cause. */
export class SystemFailure extends Error {}

/** No other place would take it either. */
export class TooLarge extends Error {
  override readonly message = 'This is too large to be written.';
}

/** Has the main process carry out an operation; rejects with its failure. */
export const callDesktop = async (
  operation: string,
  values?: Readonly<Record<string, unknown>>,
  body: string | Uint8Array = '',
): Promise<Response> => {
  if (body.length > MOST_BYTES) throw new TooLarge();
  const response = await fetch(desktopUrl(operation, values), { method: 'POST', body: body as BodyInit });
  if (!response.ok) throw new SystemFailure(await response.text());
  return response;
};

/** The same without waiting, for the few callers that need the answer at once. */
export const callDesktopNow = (operation: string, values?: Readonly<Record<string, unknown>>): unknown => {
  const request = new XMLHttpRequest();
  request.open('POST', desktopUrl(operation, values), false);
  request.send();
  if (request.status !== 200) throw new Error(request.responseText);
  return JSON.parse(request.responseText);
};
