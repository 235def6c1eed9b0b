/** Reporting never fails its callers, whatever a payload holds. */
export const quietly =
  <A extends unknown[]>(report: (...args: A) => void) =>
  (...args: A): void => {
    try {
      report(...args)
    } catch {
      // The report is lost.
    }
  }
