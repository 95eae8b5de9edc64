// A label's picture lies in its temporary file as compressed dots of one colour, as compressed RGBA pixels, or as the
// JPEG that a PDF document will hold. The file's extension tells which.

export const PACKED_DOTS = '.dots';
export const PACKED_PIXELS = '.pixels';
export const JPEG = '.jpg';
