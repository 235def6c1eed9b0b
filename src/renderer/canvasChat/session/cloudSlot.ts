/** The host keeps one cloud session for all canvases: whose panel opened it last. */
let holder: object | undefined

export function createCloudSlot() {
  const own = {}
  return {
    take: () => void (holder = own),
    isOwn: () => holder === own,
    /** False when it had gone to another panel. */
    release(): boolean {
      const isOwn = holder === own
      if (isOwn) holder = undefined
      return isOwn
    },
  }
}
