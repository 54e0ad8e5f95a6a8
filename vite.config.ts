// Builds the window's page. Assets are never inlined, because the content policy only allows files.
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';

export default defineConfig({
  root: 'src/renderer',
  base: './',
  resolve: { tsconfigPaths: true },
  plugins: [react(), tailwindcss()],
  build: {
    outDir: '../../out/renderer',
    emptyOutDir: true,
    // For the notices that npm run package writes.
    license: { fileName: 'licenses.json' },
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    rollupOptions: {
      // Otherwise importing one control from the kit's index puts the whole kit in the first bundle.
      treeshake: { moduleSideEffects: [{ test: /[\\/]ui[\\/].+\.tsx?$/, sideEffects: false }] },
      output: {
        codeSplitting: {
          // Each file is a round trip over the pipe. React is apart so that it is parsed in parallel.
          groups: [
            { name: 'react', test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/ },
            { name: 'first-screen', tags: ['$initial'] },
            { name: 'kit', test: /[\\/]ui[\\/][^\\/]+$/ },
          ],
        },
      },
    },
    // The page is loaded from the local disk, so large chunks are cheap.
    chunkSizeWarningLimit: 1000,
  },
});
