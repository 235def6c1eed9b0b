/** Does one piece of work after the other, in the order in which they come; one that fails holds up none. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return function inTurn<T>(work: () => Promise<T> | T): Promise<T> {
    const done = last.then(work)
    last = done.catch(() => {})
    return done
  }
}
