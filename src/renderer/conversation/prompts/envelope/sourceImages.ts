/*
 * Finds the pictures of a replayed prompt and gives each an address, a type and a name. Image
 * blocks are paired with the "@" lines of the first text block, by file name where one matches and
 * else by position. A picture that stays unnamed gets a translated fallback name.
 */
import { decoded } from '../../../../shared/decoded'
import { t } from '../../../i18n'
import type { ChatImageRef } from '../../chatTurn'
import { nameOfBlock, readSourceBlocks } from './sourceBlocks'
import type { SourceBlock } from './sourceBlocks'

const ADDRESS_LINE_RE = /^@(\S+)[^\S\n]*$/gm

const lastSegment = (path: string) => path.split('/').findLast(Boolean) ?? ''

/** Addresses stand in lines of their own at the head of a prompt. */
const addressLines = (text = '') => [...text.matchAll(ADDRESS_LINE_RE)].map(([, url]) => url!)

function fileNameIn(address: string): string | undefined {
  if (address.startsWith('data:')) return undefined
  const path = URL.canParse(address) ? new URL(address).pathname : address
  const name = decoded(lastSegment(path))
  return /\.[a-z\d]{2,5}$/i.test(name) ? name : undefined
}

/** By name where one is known, else by place: the pictures and their lines come in one order. */
function findAddress(block: SourceBlock, place: number, addresses: string[]): string | undefined {
  const wanted = decoded(nameOfBlock(block) ?? '').toLowerCase()
  const isWanted = (address: string) =>
    decoded(lastSegment(address.split('?')[0]!)).toLowerCase() === wanted
  return (wanted ? addresses.find(isWanted) : undefined) ?? addresses[place]
}

export function extractImagesFromSourceBlocks(sourceBlocks: unknown): ChatImageRef[] {
  const blocks = readSourceBlocks(sourceBlocks)
  const images = blocks.filter((block) => block.type === 'image')
  const addresses = addressLines(blocks.find((block) => block.type === 'text')?.text)
  // Counts invented names only: if the second of three pictures has a name, the others end in -1
  // and -2.
  let unnamed = 0

  function inventName(mimeType: string): string {
    // 'image/svg+xml' gives "svg"; a type without a second half gives "png".
    const extension = mimeType.split('/')[1]?.split('+')[0] || 'png'
    const number = images.length > 1 ? `-${++unnamed}` : ''
    return `${t('chat.message.imageFallback')}${number}.${extension}`
  }

  return images.flatMap((block, place) => {
    const mimeType = block.mimeType || 'image/png'
    // A block with an attachmentId takes no line, so its address comes from uri or data alone.
    const line = block._meta?.attachmentId ? undefined : findAddress(block, place, addresses)
    const url = block.uri || line || (block.data && `data:${mimeType};base64,${block.data}`)
    // A picture without an address is dropped, yet it still counts in the places of those after
    // it.
    if (!url) return []
    return { url, mimeType, name: nameOfBlock(block) ?? fileNameIn(url) ?? inventName(mimeType) }
  })
}
