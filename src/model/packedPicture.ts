// A label's picture lies in its temporary file as compressed dots of one colour (`packOneColour`), as compressed dots of
// any colours (`packChangedDots`), or as the JPEG that a PDF document will hold. The file's extension tells which.

export const PACKED_DOTS = '.dots';
export const PACKED_PIXELS = '.pixels';
export const JPEG = '.jpg';

/** Before the path of a temporary file that vectors show as a picture. */
export const STORED_PICTURE = 'stored-picture:';
