/**
 * Names the HTTP path for print commands, the same text as `PrintPath` in addresses.ts.
 */
export const PrintPath = '/api/v1/print';
