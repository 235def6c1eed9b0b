import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { iconFont } from './scripts/lib/iconFont.ts'

export default defineConfig({
  root: 'src/renderer',
  // Relative, since the page is opened as a file of the application's folder.
  base: './',
  plugins: [vue(), iconFont('src/renderer')],
  define: {
    __VUE_OPTIONS_API__: false,
    __VUE_PROD_DEVTOOLS__: false,
    __VUE_I18N_LEGACY_API__: false,
    __VUE_I18N_FULL_INSTALL__: false,
    __INTLIFY_PROD_DEVTOOLS__: false,
  },
  build: {
    outDir: '../../out/renderer',
    emptyOutDir: true,
    target: 'chrome120',
    chunkSizeWarningLimit: 2000,
    modulePreload: { polyfill: false },
  },
})
