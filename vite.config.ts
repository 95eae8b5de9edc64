import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { faceModels } from './scripts/faceModels.mjs';
import { thirdParty } from './scripts/thirdParty.mjs';

export default defineConfig({
  root: 'src/shell/window',
  base: '/',
  plugins: [react(), thirdParty(), faceModels()],
  build: {
    outDir: '../../../dist/page',
    emptyOutDir: true,
    target: 'chrome138',
    // The browser keeps no compiled code for our pages, so what a window needs later is loaded later.
    modulePreload: false,
    chunkSizeWarningLimit: 4000,
    reportCompressedSize: false,
  },
});
