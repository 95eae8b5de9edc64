/** How long a device may take to begin its answer, and how long to go on with it. */
const FIRST_PART_MS = 150;
const PAUSE_MS = 20;

/** All that a device has to say now; `nextPart` gives nothing when the time runs out. */
export const readReply = async (
  nextPart: (timeoutMs: number) => Promise<Uint8Array>,
): Promise<Uint8Array> => {
  const parts = [await nextPart(FIRST_PART_MS)];
  while (parts.at(-1)!.length > 0) parts.push(await nextPart(PAUSE_MS));
  return Buffer.concat(parts);
};
