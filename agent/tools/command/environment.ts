/** Names of variables that hold what opens a model, or this program. */
const SECRET_NAMES = /^(?:AGENT_MODEL_KEY|CORVALE_MODEL_\w+|NODE_CHANNEL_FD)$/

/** What commands find in their environment: neither keys of models by name, nor known ones by value. */
export function commandEnvironment(
  env: NodeJS.ProcessEnv,
  secrets: readonly string[],
): NodeJS.ProcessEnv {
  const known = new Set([env.AGENT_MODEL_KEY, ...secrets].filter(Boolean))
  return Object.fromEntries(
    Object.entries(env).filter(([name, value]) => !SECRET_NAMES.test(name) && !known.has(value)),
  )
}
