/**
 * Types an alias that leads imports of maker.json elsewhere.
 */
export const makerInPage: { find: RegExp; replacement: string };
