/*
 * Types the Vite plugin for configurations in TypeScript.
 */
import type { Plugin } from 'vite';

export const thirdParty: () => Plugin;
