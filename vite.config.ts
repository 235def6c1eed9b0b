import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { fetchEarly } from './scripts/lib/fetchEarly.ts'
import { iconFont } from './scripts/lib/iconFont.ts'
import { CLASSIC_SCRIPTS } from './src/renderer/classic/loader/classicScripts.ts'

const DEV_PORT = 5417

export default defineConfig(({ command }) => ({
  root: 'src/renderer',
  // Built, the page is opened as a file of the application's folder; a server has it in the same place.
  base: command === 'build' ? './' : '/out/renderer/',
  plugins: [vue(), iconFont('src/renderer'), fetchEarly(CLASSIC_SCRIPTS)],
  define: {
    __VUE_OPTIONS_API__: false,
    __VUE_PROD_DEVTOOLS__: false,
    __VUE_I18N_LEGACY_API__: false,
    __VUE_I18N_FULL_INSTALL__: false,
    __INTLIFY_PROD_DEVTOOLS__: false,
  },
  // The page has an address of its own, so it must be told where changes are announced.
  server: { port: DEV_PORT, strictPort: true, ws: { host: 'localhost', port: DEV_PORT } },
  build: {
    outDir: '../../out/renderer',
    emptyOutDir: true,
    target: 'chrome120',
    chunkSizeWarningLimit: 2000,
    // What stands in an address would be tried before it is shown, as drawings of others are.
    assetsInlineLimit: (file) => (file.endsWith('.svg') ? false : undefined),
    modulePreload: { polyfill: false },
  },
}))
