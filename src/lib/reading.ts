/** What a text means, or in words why nothing certain can be read from it. */
export type Reading<T> =
  | { readonly value: T; readonly refused?: undefined }
  | { readonly value?: undefined; readonly refused: string };

export const refused = (why: string): Reading<never> => ({ refused: why });
