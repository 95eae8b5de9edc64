/** Measures something several times and prints the middle value. Each run gives its own figure. */
export const figure = async (
  name: string,
  unit: 'ms' | 'MB' | 's' | 'frames',
  run: () => Promise<number>,
  times = 5,
): Promise<void> => {
  const values: number[] = [];
  for (let time = 0; time < times; time++) values.push(await run());
  values.sort((a, b) => a - b);
  const middle = values[Math.floor(values.length / 2)];
  const spread = times > 1 ? `  (${round(values[0])} to ${round(values.at(-1) as number)})` : '';
  console.log(`${name.padEnd(56)} ${round(middle).padStart(8)} ${unit}${spread}`);
};

const round = (value: number): string => value.toFixed(value < 10 ? 1 : 0);
