// Builds the main process. Packages stay external: some are native, and all are installed anyway.
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { basename } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { BILL_FONT_FILES, FONT_PACKAGE_DIR } from './src/shared/receipt/fonts.ts';

/** Copies the fonts that bills embed to out/main/fonts. */
const billFonts: Plugin = {
  name: 'bill-fonts',
  generateBundle() {
    for (const name of Object.values(BILL_FONT_FILES)) {
      const file = createRequire(import.meta.url).resolve(`${FONT_PACKAGE_DIR}/${name}`);
      this.emitFile({ type: 'asset', fileName: `fonts/${name}`, source: readFileSync(file) });
    }
  },
};

/** Bundles what runs in a thread or a process of its own as further entry points. */
const workers: Plugin = {
  name: 'workers',
  buildStart() {
    for (const id of [
      'src/main/reader-thread.ts',
      'src/main/services/catalogue/spreadsheet/read-process.ts',
    ]) {
      this.emitFile({ type: 'chunk', id, fileName: `${basename(id, '.ts')}.js` });
    }
  },
};

export default defineConfig({
  publicDir: false,
  plugins: [billFonts, workers],
  resolve: { tsconfigPaths: true },
  build: {
    ssr: 'src/main/index.ts',
    outDir: 'out/main',
    emptyOutDir: true,
    target: 'node22',
    sourcemap: true,
    // Every chunk goes in one folder, so the reader finds its thread next to itself.
    rollupOptions: {
      output: { format: 'es', entryFileNames: 'index.js', chunkFileNames: '[name]-[hash].js' },
    },
  },
  ssr: { external: true },
});
