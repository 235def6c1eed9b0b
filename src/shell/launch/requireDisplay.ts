/** Tells at once what the browser would only say to its own log, after many attempts to start it. */
export function requireDisplay(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
): void {
  if (platform !== 'linux' || env.DISPLAY || env.WAYLAND_DISPLAY) return
  throw new Error(
    'There is no display to show windows on. Start the program in a desktop session, or with "xvfb-run -a".',
  )
}
