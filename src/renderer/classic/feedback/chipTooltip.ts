const CHIP_TOOLTIP_SELECTOR = [
  '.msg-attachment-chip',
  '.app-prompt-input__inline-chip',
  '.qf-chip--attachment',
  '.chat-attachment-list__tag',
  '.app-prompt-input__skill-local',
].join(', ')

const TEXT_CLASS = 'msg-attachment-chip__tooltip'
const SHARED_CLASS = `${TEXT_CLASS}--global`

const OFFSET = 6
const EDGE = 8
/** Title bar, page header, the tooltip itself and its distance. */
const ROOM_ABOVE = 130

type Box = Pick<DOMRect, 'left' | 'top' | 'bottom' | 'width'>

export function placeTooltip(
  chip: Box,
  size: { width: number; height: number },
  windowWidth: number,
) {
  const centred = chip.left + chip.width / 2 - size.width / 2
  return {
    left: Math.min(Math.max(centred, EDGE), windowWidth - EDGE - size.width),
    top: chip.top < ROOM_ABOVE ? chip.bottom + OFFSET : chip.top - OFFSET - size.height,
  }
}

function tooltipText(chip: HTMLElement): string {
  if (chip.dataset.tooltip) return chip.dataset.tooltip
  const inline = [...chip.children].find(
    ({ classList }) => classList.contains(TEXT_CLASS) && !classList.contains(SHARED_CLASS),
  )
  return inline?.textContent ?? ''
}

const chipAt = (target: EventTarget | null) =>
  target instanceof Element ? target.closest<HTMLElement>(CHIP_TOOLTIP_SELECTOR) : null

/** One tooltip for the whole page shows the full names of attachment chips. */
export function initChipTooltipFlip(): void {
  let tooltip: HTMLElement | undefined

  function sharedTooltip(): HTMLElement {
    if (tooltip?.isConnected) return tooltip
    tooltip = document.createElement('div')
    tooltip.className = `${TEXT_CLASS} ${SHARED_CLASS}`
    Object.assign(tooltip.style, { position: 'fixed', pointerEvents: 'none' })
    document.body.append(tooltip)
    return tooltip
  }

  function hide(): void {
    if (tooltip) Object.assign(tooltip.style, { visibility: 'hidden', opacity: '0' })
  }

  function show(chip: HTMLElement, text: string): void {
    const element = sharedTooltip()
    element.textContent = text
    // Measured in the corner: near the right edge it would be narrower than it may be.
    Object.assign(element.style, { visibility: 'visible', opacity: '1', left: '0', top: '0' })
    const size = { width: element.offsetWidth || 200, height: element.offsetHeight || 30 }
    const { left, top } = placeTooltip(chip.getBoundingClientRect(), size, window.innerWidth)
    Object.assign(element.style, { left: `${left}px`, top: `${top}px` })
  }

  document.addEventListener('pointerover', ({ target }) => {
    const chip = chipAt(target)
    const text = chip && tooltipText(chip)
    if (text) show(chip, text)
  })
  document.addEventListener('pointerout', ({ target, relatedTarget }) => {
    const chip = chipAt(target)
    if (chip && chipAt(relatedTarget) !== chip) hide()
  })
  document.addEventListener('qf:hide-chip-tooltip', hide)
  document.addEventListener('scroll', hide, true)
  window.addEventListener('resize', hide)
}
