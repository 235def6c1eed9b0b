import { legacyEventBus, legacyEvents } from '../../app/compat/legacyEventBus'
import { releaseAll } from './workspaces'

/** The next account must neither see nor drive the conversations of this one. */
export function releaseOnAccountChange(): void {
  for (const event of [legacyEvents.AUTH_LOGOUT, legacyEvents.USER_SWITCHED])
    legacyEventBus.on(event, releaseAll)
}
