/*
 * Types the factory of a Vite plugin that emits model files.
 */
import type { Plugin } from 'vite';

export const faceModels: () => Plugin;
