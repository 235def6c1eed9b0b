/*
 * Turns the resource_link blocks of a replayed prompt into file references for a chat turn; blocks
 * of other types are dropped.
 */
import { t } from '../../../i18n'
import type { ChatFileRef } from '../../chatTurn'
import { nameOfBlock, readSourceBlocks } from './sourceBlocks'

export const extractFilesFromSourceBlocks = (sourceBlocks: unknown): ChatFileRef[] =>
  readSourceBlocks(sourceBlocks)
    .filter((block) => block.type === 'resource_link')
    .map((block) => {
      // The size in _meta wins over the block's own, and 0 counts as known.
      const size = block._meta?.size ?? block.size
      return {
        name: nameOfBlock(block) ?? t('chat.message.unknownFile'),
        filePath: block.uri ?? '',
        ...(size !== undefined && { size }),
      }
    })
