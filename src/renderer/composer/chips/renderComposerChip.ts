/*
 * Turns a chip of the text into its element. The look is chosen by the chip's kind, completed with
 * the callback that removes the chip, and handed to drawChip. The finished element then carries
 * the chip's id in its dataset. Names and paths of attachments pass through showHidden before they
 * are shown.
 */
import { showHidden } from '../../../shared/hiddenCharacters'
import { t } from '../../i18n'
import { element, symbol } from '../../ui/element'
import { FILE_ICON_URLS, getFileIconUrl } from '../../ui/fileIcons/fileIconUrls'
import type { HoverCard } from '../../ui/hoverCard/createHoverCard'
import { pickAttachmentPreviewSrc } from '../attachments/attachmentPlace'
import type { TextChip } from '../editor/chips'
import { imageCard, inspirationCard } from './chipCard'
import { drawChip } from './drawChip'
import type { ChipLook } from './drawChip'

/** Decoded beside the page's own work, which a large picture would hold up. */
const icon = (src: string) =>
  element('img', 'composer-chip__icon', { src, alt: '', decoding: 'async' })

/** The picture itself, small and under the pointer large; its kind's icon where it can't be drawn. */
function lookOfPicture(source: string): Pick<ChipLook, 'icon' | 'card'> {
  const picture = icon(source || FILE_ICON_URLS.image)
  // An empty source starts out with the icon and no card; a source that fails to load ends up the
  // same way through giveUp.
  let isDrawn = source !== ''
  const giveUp = () => {
    isDrawn = false
    picture.src = FILE_ICON_URLS.image
  }
  // Without once, an icon that failed to load too would set its source again on each error,
  // without end.
  picture.addEventListener('error', giveUp, { once: true })
  // The flag is read when the card is asked for, so a failure after the chip was drawn still
  // counts.
  return { icon: picture, card: () => (isDrawn ? imageCard(source) : undefined) }
}

function lookOf(chip: TextChip): Omit<ChipLook, 'remove'> {
  if (chip.kind === 'skill') {
    const { name } = chip.data
    const removeLabel = t('chat.input.removeSkill')
    const className = 'app-prompt-input__skill-tag'
    return { className, kind: 'skill', icon: symbol('extension'), label: name, removeLabel }
  }
  if (chip.kind === 'inspiration') {
    const { title } = chip.data
    return {
      className: 'home-inspiration-chip',
      kind: 'inspiration',
      icon: symbol('star'),
      label: t('chat.message.inspirationChip', { title }),
      removeLabel: t('chat.input.removeInspiration', { title }),
      card: () => inspirationCard(chip.data),
    }
  }
  // Only attachments get this far. A picture brings a card and no tooltip; any other file has a
  // tooltip with its path, or its name if the path is missing or empty.
  const { type, filePath } = chip.data
  const name = showHidden(chip.data.name)
  return {
    className: 'app-prompt-input__inline-chip',
    kind: type,
    label: name,
    removeLabel: t('chat.input.removeAttachment', { name }),
    ...(type === 'image'
      ? lookOfPicture(pickAttachmentPreviewSrc(chip.data))
      : { icon: icon(getFileIconUrl(name)), tooltip: showHidden(filePath || name) }),
  }
}

/** Draws chips for the editor; pointing at one may open the card. */
export const createChipRenderer =
  (hoverCard: HoverCard) =>
  (chip: TextChip, remove: () => void): HTMLElement => {
    const drawn = drawChip({ ...lookOf(chip), remove }, hoverCard)
    drawn.dataset.chipId = chip.id
    return drawn
  }
