/** Sends one message to the main process and gives its answer. Payloads are plain values. */
export const callMain = async (name: string, payload: unknown): Promise<unknown> => {
  const response = await fetch(`/rpc/${name}`, {
    method: 'POST',
    body: JSON.stringify(payload ?? null),
    keepalive: false,
  });
  const text = await response.text();
  if (!response.ok) throw new Error(text);
  return text === '' ? undefined : JSON.parse(text);
};

const handlers = new Map<string, Set<(payload: unknown) => void>>();

/** Runs the handler for every message of that name; returns how to stop that. */
export const onMainMessage = (name: string, handler: (payload: unknown) => void): (() => void) => {
  const known = handlers.get(name) ?? new Set();
  handlers.set(name, known.add(handler));
  return () => known.delete(handler);
};

globalThis.addEventListener('shell', (event) => {
  const { message, payload } = JSON.parse((event as CustomEvent<string>).detail);
  for (const handler of handlers.get(message) ?? []) handler(payload);
});
