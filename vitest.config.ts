import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'

const COMMON = {
  setupFiles: ['tests/support/patience.ts', 'tests/support/speakChinese.ts'],
  // A busy machine may take this long for what it does in a moment when idle.
  testTimeout: 300_000,
  hookTimeout: 300_000,
  expect: { poll: { timeout: 60_000 } },
}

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
          ...COMMON,
        },
      },
      {
        test: {
          name: 'window',
          globalSetup: 'tests/support/temporaryFolder.ts',
          include: ['tests/**/*.test.ts'],
          environment: 'node',
          ...COMMON,
          maxWorkers: 3,
          // After the unit tests, since real windows are sensitive to load.
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
})
