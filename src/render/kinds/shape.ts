import type { KindOnCanvas } from './kind';

/** Shapes and drawings: the canvas library draws them, and their settings are those of all objects. */
export const shape: KindOnCanvas = {};

export const line: KindOnCanvas = { handles: 'ends' };
