import { disarmHandlers } from '../../../markdown/cleaning/disarmHandlers'
import { svgAddress } from '../../../markdown/images/base64'

/** The address of a drawing that only a web page could hold: cut off, or without its namespace. */
export async function repairDrawing(address: string): Promise<string | undefined> {
  try {
    const response = await fetch(address)
    const markup = response.ok ? disarmHandlers(await response.text()) : ''
    const svg = new DOMParser().parseFromString(markup, 'text/html').querySelector('svg')
    return svg ? svgAddress(new XMLSerializer().serializeToString(svg)) : undefined
  } catch {
    return undefined
  }
}
