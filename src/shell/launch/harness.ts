export interface HarnessOptions {
  headless: boolean
  debuggingPort?: string
  userDataDir?: string
}

/** Command-line options that tests use to attach to the real window; ignored outside harness mode. */
export function readHarnessOptions(): HarnessOptions {
  if (process.env.QUENLOFT_HARNESS !== '1') return { headless: false }
  const args = process.argv.slice(2)
  const valueOf = (name: string) =>
    args.find((arg) => arg.startsWith(`--${name}=`))?.slice(name.length + 3)
  return {
    headless: args.includes('--headless'),
    debuggingPort: valueOf('remote-debugging-port'),
    userDataDir: valueOf('user-data-dir'),
  }
}
