/** To the console and the host's log file; a lost line never disturbs its writer. */
export function log(message: string): void {
  try {
    console.log(message)
    window.api?.writeLog(message)
  } catch {}
}

/** Reaches the file only while the host logs in debug mode. */
export function logDebug(message: string): void {
  try {
    console.debug(message)
    window.api?.writeDebugLog(message)
  } catch {}
}
