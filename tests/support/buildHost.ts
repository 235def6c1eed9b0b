import { build } from 'rolldown'

/** Bundles a small host program of a test, as the real one is. */
export const buildHost = (input: string, file: string) =>
  build({
    input,
    platform: 'node',
    logLevel: 'warn',
    output: { file, format: 'esm', codeSplitting: false },
  })
