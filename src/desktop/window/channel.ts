/** Sends one message to the main process and gives its answer. Payloads are plain values. */
export const callMain = async (name: string, payload: unknown): Promise<unknown> => {
  // What came before the page's first message waited until all its handlers were there.
  queueMicrotask(deliverEarly);
  const response = await fetch(`/rpc/${name}`, { method: 'POST', body: JSON.stringify(payload ?? null) });
  const text = await response.text();
  if (!response.ok) throw new Error(text, { cause: response.headers.get('X-Cause') });
  return text === '' ? undefined : JSON.parse(text);
};

type Handler = (payload: unknown) => void;

const handlers = new Map<string, Set<Handler>>();
let early: { message: string; payload: unknown }[] | null = [];

/** Runs the handler for every message of that name; returns how to stop that. */
export const onMainMessage = (name: string, handler: Handler): (() => void) => {
  const known = handlers.get(name) ?? new Set();
  handlers.set(name, known.add(handler));
  return () => known.delete(handler);
};

const deliver = ({ message, payload }: { message: string; payload: unknown }): void => {
  for (const handler of handlers.get(message) ?? []) {
    try {
      handler(payload);
    } catch (error) {
      // One failing handler keeps no other from its message.
      reportError(error);
    }
  }
};

const deliverEarly = (): void => {
  const waiting = early ?? [];
  early = null;
  waiting.forEach(deliver);
};

globalThis.addEventListener('shell', (event) => {
  const message = JSON.parse((event as CustomEvent<string>).detail);
  if (early && !message.message.startsWith('desktop:')) early.push(message);
  else deliver(message);
});
