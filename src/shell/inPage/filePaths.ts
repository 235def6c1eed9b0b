import type { PageLink } from './pagePort'

/**
 * The path of a file is known only after a question to the host, and the page asks for it while it
 * handles the event: so the event waits until the answer is there. Runs in the page, as text.
 */
export function filePaths({ pathsOf }: PageLink): (file: File) => string {
  const paths = new WeakMap<File, string>()
  const released = new WeakSet<Event>()

  function hold(event: Event, list: FileList | null | undefined, again: () => Event): void {
    if (released.has(event) || !list?.length) return
    event.stopImmediatePropagation()
    const target = event.target as EventTarget
    const files = [...list]
    const copy = again()
    released.add(copy)
    pathsOf(files)
      .then((found) => files.forEach((file, index) => paths.set(file, found[index] ?? '')))
      .finally(() => target.dispatchEvent(copy))
  }

  addEventListener(
    'change',
    (event) => {
      const { files } = event.target as HTMLInputElement
      hold(event, files, () => new Event('change', { bubbles: true }))
    },
    true,
  )
  addEventListener(
    'drop',
    (event) => {
      const { dataTransfer, clientX, clientY, screenX, screenY } = event
      if (!released.has(event) && dataTransfer?.files.length) event.preventDefault()
      hold(event, dataTransfer?.files, () => {
        const copy = new DataTransfer()
        for (const file of dataTransfer!.files) copy.items.add(file)
        const place = { clientX, clientY, screenX, screenY }
        const init = { bubbles: true, cancelable: true, composed: true, ...place }
        return new DragEvent('drop', { ...init, dataTransfer: copy })
      })
    },
    true,
  )
  return (file) => paths.get(file) ?? ''
}
