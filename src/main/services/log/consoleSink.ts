import type { LogCall } from './hostLog'

/** Taken before start-up redirects the console, so that no line comes back to the log. */
const plainConsole = {
  error: console.error.bind(console),
  warn: console.warn.bind(console),
  info: console.info.bind(console),
  debug: console.debug.bind(console),
}

export const writeToConsole = ({ level, data }: LogCall) => plainConsole[level](...data)
