/** A picture of a person, for tests. */
export const portrait: string;

export const ensureTestTools: () => boolean;
