/**
 * Types the environment variables that a test browser gets.
 */
export function testFonts(): Record<string, string>;
