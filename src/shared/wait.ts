/** Without a time, until the page or process has done what it was about to do. */
export const wait = (ms?: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, ms))
