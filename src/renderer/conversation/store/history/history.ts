import type { ChatTurn } from '../../chatTurn'
import { settleStoredTurn } from '../lifecycle/settleBlocks'
import type { MessageStoreOptions } from '../options'
import type { ConversationState } from '../state'
import { createAttachmentImages } from './attachmentImages'
import { collapseReplays } from './collapseReplays'
import { refreshTurnImageUrls } from './refreshImageUrls'

/** Brings the past back: turns from the cache, and pictures that no longer show by themselves. */
export function createHistory(
  { turns }: ConversationState,
  options: MessageStoreOptions,
  reset: () => void,
) {
  const hydrateHistoryAttachmentImages = createAttachmentImages(options)

  async function refreshImages(turn: ChatTurn): Promise<void> {
    const { ensureSignedUrl } = options
    if (turn.isHistory && ensureSignedUrl) await refreshTurnImageUrls(turn, ensureSignedUrl)
  }

  return {
    hydrate(cached: ChatTurn[] = []): void {
      reset()
      const kept = collapseReplays(cached)
      kept.forEach(settleStoredTurn)
      turns.push(...kept)
    },
    refreshAllTurnImageUrls: async () => void (await Promise.all(turns.map(refreshImages))),
    /** In the background, while the turn is shown already. */
    restoreImages(turn: ChatTurn): void {
      if (!turn.isHistory) return
      void refreshImages(turn)
      void hydrateHistoryAttachmentImages(turn)
    },
  }
}
