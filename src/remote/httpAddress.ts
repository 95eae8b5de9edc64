export const HttpApiPort = 11180;
export const PrintPath = '/api/v1/print';
