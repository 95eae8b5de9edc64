/**
 * Turns bytes and text into base64 and back, through strings in which each character stands for
 * one byte.
 */
const CHUNK = 0x8000;

export const base64OfBytes = (bytes: Uint8Array): string => {
  let binary = '';
  for (let at = 0; at < bytes.length; at += CHUNK) {
    // Each byte becomes an argument of its own, and engines limit how many a call can take.
    binary += String.fromCharCode(...bytes.subarray(at, at + CHUNK));
  }
  return btoa(binary);
};

export const bytesOfBase64 = (text: string): Uint8Array =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0));

/** As UTF-8. */
export const base64OfText = (text: string): string => base64OfBytes(new TextEncoder().encode(text));
