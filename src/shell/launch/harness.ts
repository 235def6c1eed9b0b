export interface HarnessOptions {
  headless: boolean
  debuggingPort?: string
  userDataDir?: string
}

/** Command-line options that tests use to attach to the real window; ignored outside harness mode. */
export function readHarnessOptions(
  args = process.argv.slice(2),
  env: NodeJS.ProcessEnv = process.env,
): HarnessOptions {
  if (env.QUENLOFT_HARNESS !== '1') return { headless: false }
  const valueOf = (name: string) =>
    args.find((arg) => arg.startsWith(`--${name}=`))?.slice(name.length + 3)
  return {
    headless: args.includes('--headless'),
    debuggingPort: valueOf('remote-debugging-port'),
    userDataDir: valueOf('user-data-dir'),
  }
}
