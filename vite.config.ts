import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { faceModels } from './scripts/faceModels.mjs';
import { makerInPage } from './scripts/maker.mjs';
import { thirdParty } from './scripts/thirdParty.mjs';

export default defineConfig({
  root: 'src/shell/window',
  base: '/',
  plugins: [react(), thirdParty(), faceModels()],
  resolve: { alias: [makerInPage] },
  build: {
    outDir: '../../../dist/page',
    emptyOutDir: true,
    target: 'chrome138',
    // All files that a window needs are asked for at once; the browser itself knows how.
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 4000,
    reportCompressedSize: false,
  },
});
