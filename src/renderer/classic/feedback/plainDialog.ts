import { isTopModal, openModalLayer } from '../../ui/dialog/modalLayer'

interface PlainDialogOptions<T> {
  /** The dialog itself; its buttons name what they mean in `data-action`. */
  html: string
  leaveMs: number
  /** What an action means; a click beside the dialog has none. */
  answerToAction: (action?: string) => T
  /** Undefined leaves the key to the focused button. */
  answerToKey: (event: KeyboardEvent) => T | undefined
}

/** A modal dialog of plain markup above the page, which is answered once. */
export function openPlainDialog<T>(options: PlainDialogOptions<T>) {
  const layer = document.createElement('div')
  layer.className = 'ui-dialog-layer'
  layer.innerHTML = options.html

  const answer = new Promise<T>((resolve) => {
    let isSettled = false
    function settle(value: T): void {
      if (isSettled) return
      isSettled = true
      document.removeEventListener('keydown', onKey, true)
      layer.classList.add('is-leaving')
      close()
      setTimeout(() => {
        layer.remove()
        resolve(value)
      }, options.leaveMs)
    }

    function onKey(event: KeyboardEvent): void {
      const value = isTopModal(layer) ? options.answerToKey(event) : undefined
      if (value === undefined) return
      event.preventDefault()
      event.stopImmediatePropagation()
      settle(value)
    }

    layer.addEventListener('click', ({ target }) => {
      const action = (target as Element).closest<HTMLElement>('[data-action]')?.dataset.action
      if (action || target === layer) settle(options.answerToAction(action))
    })
    document.addEventListener('keydown', onKey, true)
    document.body.append(layer)
    const close = openModalLayer(layer)
  })
  return { layer, answer }
}
