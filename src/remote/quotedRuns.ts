/** From each quote to the next of its kind that has no backslash before it, from left to right. */
export const quotedRuns = (text: string): [start: number, end: number][] => {
  const runs: [number, number][] = [];
  const unclosed = new Set<string>();
  for (let start = 0; start < text.length; start++) {
    const quote = text[start]!;
    if ((quote !== '"' && quote !== "'") || unclosed.has(quote)) continue;
    let end = start + 1;
    while (end < text.length && text[end] !== quote) end += text[end] === '\\' ? 2 : 1;
    if (end < text.length) {
      runs.push([start, end + 1]);
      start = end;
    } else unclosed.add(quote);
  }
  return runs;
};
