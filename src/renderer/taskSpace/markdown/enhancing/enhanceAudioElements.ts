/*
 * Puts a card with a player, a hidden error line and a download link in the place of audio
 * elements that have an address. If the sound can't be loaded, the error line takes the place of
 * the player. The download link opens the address outside the app, or through window.open if that
 * call fails.
 */
import { element, symbol } from '../../../ui/element'

const TYPES = {
  '.wav': 'audio/wav',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.aac': 'audio/aac',
}

/**
 * Looks for the ending anywhere, so "a.mp3?x=1" still gives audio/mpeg. Where several occur the
 * first in TYPES wins, and none gives undefined.
 */
const typeOf = (address: string) =>
  Object.entries(TYPES).find(([ending]) => address.includes(ending))?.[1]

const openOutside = async (address: string) => {
  try {
    await window.api.openExternal(address)
  } catch {
    window.open(address, '_blank')
  }
}

function createCard(address: string) {
  const source = element('source', '', { src: address, type: typeOf(address) })
  // The mark on the new player keeps a later run from wrapping it in a second card.
  const player = element(
    'audio',
    'chat-md__audio-player',
    { controls: '', preload: 'metadata', 'data-audio-enhanced': '1' },
    source,
  )
  const failure = element(
    'div',
    'chat-md__audio-error',
    { style: 'display: none' },
    symbol('error_outline'),
    element('span', '', {}, '音频加载失败，请尝试下载后播放'),
  )
  const fail = () => {
    failure.style.display = 'flex'
    player.style.display = 'none'
  }
  // Error events don't bubble, and a source that fails reports it on itself rather than on the
  // player, so both are listened to.
  player.addEventListener('error', fail)
  source.addEventListener('error', fail)
  const link = element(
    'a',
    'chat-md__audio-download-link',
    { href: address, download: '' },
    symbol('download'),
    element('span', '', {}, '下载音频文件'),
  )
  link.addEventListener('click', (event) => {
    event.preventDefault()
    void openOutside(address)
  })
  const title = element('span', 'chat-md__audio-title', {}, '播客音频')
  const card = element(
    'div',
    'chat-md__audio-card',
    {},
    element('div', 'chat-md__audio-header', {}, symbol('headphones'), title),
    player,
    failure,
    element('div', 'chat-md__audio-download', {}, link),
  )
  return { card, player }
}

/** Sounds in inserted markup load nothing by themselves, so each gets a player of its own. */
export function enhanceAudioElements(root: Element): void {
  for (const audio of root.querySelectorAll<HTMLElement>('audio:not([data-audio-enhanced])')) {
    audio.dataset.audioEnhanced = '1'
    const address = audio.getAttribute('src')
    // Already marked, an audio element without an address of its own stays as it is and isn't
    // looked at again.
    if (!address) continue
    const { card, player } = createCard(address)
    audio.replaceWith(card)
    requestAnimationFrame(() => player.load())
  }
}
