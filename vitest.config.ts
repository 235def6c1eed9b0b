import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [vue()],
        test: {
          name: 'unit',
          globalSetup: 'tests/support/temporaryFolder.ts',
          include: ['{src,agent,services,runtime,scripts,lint}/**/*.test.ts'],
          environment: 'node',
          restoreMocks: true,
          // Everything else of `npm test` runs beside them, which a slow machine feels.
          testTimeout: 30_000,
          hookTimeout: 30_000,
        },
      },
      {
        test: {
          name: 'window',
          globalSetup: 'tests/support/temporaryFolder.ts',
          include: ['tests/**/*.test.ts'],
          environment: 'node',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 3,
          // After the unit tests, since real windows are sensitive to load.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
