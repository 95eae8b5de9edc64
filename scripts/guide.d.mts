/**
 * Types the reading of the guide's chapters and their building into pages.
 */
export interface Chapter {
  readonly name: string;
  readonly title: string;
  readonly text: string;
}

export const readGuide: () => readonly Chapter[];
export const buildGuide: (folder: string) => Promise<void>;
