export interface Room {
  left: number
  top: number
  right: number
  bottom: number
}

/** Takes its place from the room that a chart has. */
export function placeLegend(legend: HTMLElement, room: Room): void {
  const { style } = legend
  if (style.flexDirection === 'column') {
    if (style.right) room.right = legend.offsetLeft
    else room.left = legend.offsetLeft + legend.offsetWidth
  } else if (style.left === '50%') {
    const isBelow = style.bottom !== ''
    style.inset = isBelow ? `auto 0 ${style.bottom}` : `${room.top}px 0 auto`
    style.transform = 'none'
    style.flexWrap = 'wrap'
    style.justifyContent = 'center'
    if (isBelow) room.bottom = legend.offsetTop
    else room.top += legend.offsetHeight
  }
}
