import { showHidden } from '../../../shared/hiddenCharacters'
import { t } from '../../i18n'
import { element, symbol } from '../../ui/element'
import { FILE_ICON_URLS, getFileIconUrl } from '../../ui/fileIcons/fileIconUrls'
import type { HoverCard } from '../../ui/hoverCard/createHoverCard'
import { pickAttachmentPreviewSrc } from '../attachments/attachmentPlace'
import type { ComposerChip } from '../editor/chips'
import { imageCard, inspirationCard } from './chipCard'

interface Look {
  className: string
  kind: string
  icon: HTMLElement
  label: string
  removeLabel: string
  /** Shown in full by the page's tooltip. */
  tooltip?: string
  card?: () => HTMLElement | undefined
}

/** Decoded beside the page's own work, which a large picture would hold up. */
const icon = (src: string) =>
  element('img', 'composer-chip__icon', { src, alt: '', decoding: 'async' })

/** The picture itself, small and under the pointer large; its kind's icon where it can't be drawn. */
function lookOfPicture(source: string): Pick<Look, 'icon' | 'card'> {
  const picture = icon(source || FILE_ICON_URLS.image)
  let isDrawn = source !== ''
  const giveUp = () => {
    isDrawn = false
    picture.src = FILE_ICON_URLS.image
  }
  picture.addEventListener('error', giveUp, { once: true })
  return { icon: picture, card: () => (isDrawn ? imageCard(source) : undefined) }
}

function lookOf(chip: ComposerChip): Look {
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
  (chip: ComposerChip, remove: () => void): HTMLElement => {
    const look = lookOf(chip)
    const button = element(
      'button',
      'composer-chip__remove',
      { type: 'button', tabindex: '-1', 'aria-label': look.removeLabel },
      symbol('close'),
    )
    const built = element(
      'span',
      `composer-chip ${look.className}`,
      { 'data-chip-id': chip.id, 'data-chip-kind': look.kind, 'data-tooltip': look.tooltip },
      look.icon,
      element('span', 'composer-chip__name', {}, look.label),
      button,
    )
    button.addEventListener('click', (event) => {
      event.stopPropagation()
      hoverCard.hide()
      document.dispatchEvent(new Event('qf:hide-chip-tooltip'))
      remove()
    })
    const { card } = look
    if (card) hoverCard.openFor(built, card)
    return built
  }
