import { defineConfig } from 'vite';

export const jsx = { runtime: 'automatic', importSource: 'preact' } as const;

/** Their builds for bundlers fail when they run. */
const alias = {
  'hunspell-asm': 'hunspell-asm/dist/cjs/index.js',
  'emscripten-wasm-loader': 'emscripten-wasm-loader/dist/cjs/index.js',
};

/** `--mode host` builds the host process to one file for Node; any other mode builds the editor page. */
export default defineConfig(({ mode }) =>
  mode === 'host'
    ? {
        build: {
          ssr: 'host/main.ts',
          target: 'node20',
          emptyOutDir: false,
          rolldownOptions: { output: { entryFileNames: 'host.mjs' } },
        },
        ssr: { noExternal: true },
      }
    : {
        root: 'src',
        oxc: { jsx },
        resolve: { alias },
        build: { target: 'chrome120', emptyOutDir: false, assetsInlineLimit: 0, chunkSizeWarningLimit: 4000 },
      },
);
