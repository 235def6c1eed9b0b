import { openExternalUrl } from '../markdown/openExternalUrl'
import { reportBusiness } from '../reporting/bizTracker'
import type { Activity } from '../skills/market/marketLists'

export const linkOf = ({ linkUrl }: Activity): string => linkUrl.trim()

/** In the system's browser; an event without an address leads nowhere. */
export function openEvent(event: Activity, name: 'event_banner_click' | 'event_card_click'): void {
  const url = linkOf(event)
  if (!url) return
  reportBusiness({ name, url })
  openExternalUrl(url)
}
