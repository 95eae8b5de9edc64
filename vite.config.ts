import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { thirdParty } from './scripts/thirdParty.mjs';

export default defineConfig({
  root: 'src/shell/window',
  base: '/',
  plugins: [react(), thirdParty()],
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
