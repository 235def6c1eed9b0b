/*
 * Builds the update card as an element, puts it into the page and returns the methods that change
 * its state. Clicks leave the card as action names, and the caller answers by calling those
 * methods. The card moves from the offer to work or download, where its buttons are hidden, and
 * from there to failure, which brings the main button back as a retry. Cleanups handed to onClose
 * run once, when the card is closed or removed.
 */
import { escapeHtmlEntities } from '../../../shared/text/htmlEntities'
import type { UpdateOffer } from './updateOffer'

/**
 * The element stays in the page this long after losing its visible class, which leaves time for a
 * transition.
 */
const LEAVE_MS = 300
const BUTTON = 'ui-button ui-button--small'

function render({ latestVersion, downloadedFilePath, forceUpdate }: UpdateOffer): string {
  // The version is put into markup that goes to innerHTML, so it is escaped first.
  const version = escapeHtmlEntities(latestVersion)
  const close = `<button type="button" class="${BUTTON} ui-button--quiet update-card__close" data-action="close" aria-label="关闭">
    <span class="material-symbols-rounded" aria-hidden="true">close</span></button>`
  return `
    <div class="update-card__row">
      <span class="update-card__icon material-symbols-rounded" aria-hidden="true">arrow_upward</span>
      <span class="update-card__text">新版本就绪 v${version}</span>
      ${forceUpdate ? '' : close}
    </div>
    <section class="update-card__notes" hidden><h3>v${version} 更新内容</h3><p></p></section>
    <div class="update-card__actions">
      <button type="button" class="${BUTTON} ui-button--quiet" data-action="notes">更新日志</button>
      <button type="button" class="${BUTTON} ui-button--primary" data-action="main">${downloadedFilePath ? '立即安装' : '重启升级'}</button>
    </div>
    <div class="update-card__progress" hidden><span style="width: 0%"></span></div>`
}

/** Draws the offer in the corner of the window; what its buttons mean is the caller's. */
export function createUpdateCard(offer: UpdateOffer, onAction: (action: string) => void) {
  const card = document.createElement('aside')
  card.className = 'update-card'
  card.setAttribute('role', 'status')
  card.innerHTML = render(offer)
  const part = (name: string) => card.querySelector<HTMLElement>(`.update-card__${name}`)!
  // Can be null, unlike the parts: a forced update is drawn without its close button.
  const button = (action: string) => card.querySelector<HTMLElement>(`[data-action=${action}]`)
  const cleanups: Array<() => void> = []

  /** A forced update can't be closed at all. */
  function setClosable(closable: boolean): void {
    const close = button('close')
    if (close) close.hidden = !closable
  }

  // One listener serves all buttons. A click may land on the icon inside a button, so the action
  // is looked up from the target outwards.
  card.addEventListener('click', ({ target }) => {
    const action = (target as Element).closest<HTMLElement>('[data-action]')?.dataset.action
    if (action) onAction(action)
  })
  document.body.append(card)
  requestAnimationFrame(() => card.classList.add('is-visible'))

  function cleanUp(): void {
    // splice empties the list before the first cleanup runs, so a second call finds nothing left
    // to do.
    for (const cleanup of cleanups.splice(0)) cleanup()
  }
  return {
    version: offer.latestVersion,
    toggleNotes(): void {
      const notes = part('notes')
      notes.hidden = !notes.hidden
      const text = notes.querySelector('p')!
      text.classList.toggle('is-muted', !offer.releaseNotes)
      // Escaping has to come before the line breaks are put in, or they would be escaped as well.
      // Empty notes give an empty string and so the fallback text.
      text.innerHTML =
        escapeHtmlEntities(offer.releaseNotes).replace(/\n/g, '<br>') || '暂无更新说明'
    },
    showWork(text: string): void {
      part('text').textContent = text
      part('actions').hidden = true
      setClosable(false)
    },
    showDownload(): void {
      card.classList.remove('is-failed')
      part('notes').hidden = true
      part('icon').textContent = 'arrow_downward'
      part('progress').hidden = false
      // Reached through `this`, so the method must be called on the card and not passed around on
      // its own.
      this.showWork('下载中…')
    },
    showProgress(percent: number, text?: string): void {
      // A negative percentage gives an empty bar instead of an invalid width.
      part('progress').querySelector('span')!.style.width = `${Math.max(0, percent)}%`
      if (text) part('text').textContent = text
    },
    /** Nothing more happens on its own: the user tries again, or puts the card away. */
    showFailure(text: string): void {
      // Takes back what showDownload and showWork did, so that a retry starts from an empty bar.
      // The notes button stays hidden from here on.
      this.showProgress(0, text)
      card.classList.add('is-failed')
      part('icon').textContent = 'error'
      part('progress').hidden = true
      part('actions').hidden = false
      button('notes')!.hidden = true
      button('main')!.textContent = '重试'
      setClosable(true)
    },
    onClose: (cleanup: () => void) => void cleanups.push(cleanup),
    close(): void {
      // Cleanups run at once and don't wait for the element to leave the page.
      cleanUp()
      card.classList.remove('is-visible')
      setTimeout(() => card.remove(), LEAVE_MS)
    },
    removeNow(): void {
      cleanUp()
      card.remove()
    },
  }
}

export type UpdateCard = ReturnType<typeof createUpdateCard>
