/*
 * Keeps track of the card on screen and ties its buttons to the installer and the records. An
 * offer that arrives while a card is open is not drawn; at most a toast points to the open card.
 * Closing by the button also records the version as skipped, while closing after an installation
 * does not.
 */
import { log } from '../text/hostLog'
import { createInstaller } from './installUpdate'
import { createUpdateCard } from './updateCard'
import type { UpdateCard } from './updateCard'
import type { UpdateOffer } from './updateOffer'
import type { UpdateRecords } from './updateRecords'

/** The one card on screen that announces a new version. */
export function createUpdateNotice(records: UpdateRecords) {
  let shown: UpdateCard | undefined

  function dismiss(version: string): void {
    records.dismiss(version)
    log(`[Update] 用户跳过版本 ${version}，继续轮询扫描更新版本`)
  }

  return {
    version: () => shown?.version,

    show(offer: UpdateOffer): void {
      const { latestVersion, notifyNoUpdate } = offer
      if (shown) {
        const text = `新版本 v${latestVersion} 已就绪，可在左下角卡片点击安装`
        if (notifyNoUpdate) window.showToast?.(text, 'info')
        return
      }
      const close = () => {
        card.close()
        // The installer closes with a delay, when another card may already be shown; that one must
        // stay registered.
        if (shown === card) shown = undefined
      }
      const runMain = createInstaller(offer, records, () => card, close)
      const actions: Record<string, () => void> = {
        notes: () => card.toggleNotes(),
        main: () => void runMain(),
        close: () => {
          dismiss(latestVersion)
          close()
        },
      }
      // The functions above use this card before it is declared, which works because they run only
      // after a click.
      const card = createUpdateCard(offer, (action) => actions[action]?.())
      shown = card
    },

    /** Makes room for a newer version, without an animation. */
    withdraw(): void {
      shown?.removeNow()
      shown = undefined
    },
  }
}
