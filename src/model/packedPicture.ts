// A label's picture lies in its temporary file as compressed dots of one colour or as compressed RGBA pixels.
// The file's extension tells which.

export const PACKED_DOTS = '.dots';
export const PACKED_PIXELS = '.pixels';
