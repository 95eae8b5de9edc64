import { totalmem } from 'node:os';

const MEGABYTE = 1 << 20;
/** What the program takes with its browser and Home. */
const PROGRAM = 450 * MEGABYTE;
const DESIGN = 130 * MEGABYTE;
const MOST_DESIGNS = 5;

/** How many designs that only other programs use stay open, in the memory that this program may take. */
export const designsThatFit = (memory = ownMemory()): number =>
  Math.min(MOST_DESIGNS, Math.max(1, Math.floor((memory - PROGRAM) / DESIGN)));

/** A service may have been given a part of the computer's. */
const ownMemory = (): number => Math.min(totalmem(), process.constrainedMemory() || Number.POSITIVE_INFINITY);
