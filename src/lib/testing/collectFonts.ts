/** Puts whole fonts into one file the way collections hold them: each with its own table directory. */
export const collectFonts = (fonts: readonly Uint8Array[]): Uint8Array => {
  const headerLength = 12 + 4 * fonts.length;
  const collection = new Uint8Array(fonts.reduce((length, font) => length + font.length, headerLength));
  const view = new DataView(collection.buffer);
  collection.set(new TextEncoder().encode('ttcf'));
  view.setUint32(8, fonts.length);
  let position = headerLength;
  for (const [i, font] of fonts.entries()) {
    collection.set(font, position);
    view.setUint32(12 + 4 * i, position);
    for (let table = 0; table < view.getUint16(position + 4); table++) {
      const offset = position + 12 + 16 * table + 8;
      view.setUint32(offset, view.getUint32(offset) + position);
    }
    position += font.length;
  }
  return collection;
};
