import { createEventBus } from '../../events/eventBus'
import { PAGE_EVENTS } from '../../events/pageEvents'

Object.assign(window, { EventBus: createEventBus(), Events: PAGE_EVENTS })
