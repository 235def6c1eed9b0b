import type { CourseLessonSync } from './courses/createCourseLessonSync'
import type { PageEventBus } from './events/eventBus'
import type { PAGE_EVENTS } from './events/pageEvents'
import type { ExpertApi } from './experts/expertApi'
import type { ExpertConfigCache } from './experts/expertConfigCache'
import type { ExpertSkillSync } from './experts/expertSkillSync'
import type { RawExpert } from './experts/localExperts'
import type { SkillItem } from './experts/skillItem'
import type { showSkillPrepareDialog } from './experts/skillPrepareDialog'
import type { showConfirmDialog } from './feedback/confirmDialog'
import type { updateDebugSessionTag } from './feedback/debugSessionTag'
import type { showToast, showToastLoading } from './feedback/toast'
import type { authUtils } from './signIn/authUtils'
import type { UserStorage } from './storage/userStorage'
import type { TaskStore } from './tasks/taskStore'
import type { extractAttachedFiles } from './text/attachedFiles'
import type { createUpdateChecker } from './update/updateChecker'

type UpdateChecker = ReturnType<typeof createUpdateChecker>

/**
 * What the classic scripts publish. Each may be missing, since a script that fails to load leaves
 * the later ones out; `AuthUtils`, `EventBus` and `Events` are smaller until theirs have loaded.
 */
declare global {
  interface Window {
    $?: (selector: string, root?: ParentNode) => Element | null
    $$?: (selector: string, root?: ParentNode) => NodeListOf<Element>
    escapeHtml?: (text?: string | null) => string
    unescapeHtml?: (text?: string | null) => string
    log?: (message: string) => void
    logDebug?: (message: string) => void
    generateId?: () => string
    formatTime?: (time: number) => string
    getCurrentTimeTag?: () => string
    prependCurrentTime?: (prompt: string) => string
    extractAttachedFiles?: typeof extractAttachedFiles
    updateDebugSessionTag?: typeof updateDebugSessionTag
    initChipTooltipFlip?: () => void

    showToast?: typeof showToast
    showToastLoading?: typeof showToastLoading
    showConfirmDialog?: typeof showConfirmDialog

    EventBus?: Pick<PageEventBus, 'on' | 'emit'> & Partial<PageEventBus>
    Events?: Partial<typeof PAGE_EVENTS>

    AuthUtils?: Pick<typeof authUtils, 'isLoggedIn' | 'getAuthToken' | 'loadUserInfo'> &
      Partial<typeof authUtils>
    UserStorage?: UserStorage
    TaskStore?: TaskStore

    ExpertApi?: ExpertApi
    ExpertConfigCache?: ExpertConfigCache
    ExpertSkillSync?: ExpertSkillSync
    showSkillPrepareDialog?: typeof showSkillPrepareDialog
    /** Whoever ships experts of its own sets these two. */
    LocalExpertData?: RawExpert[]
    SkillsApi?: {
      getSkillDetail(slug: string, source: string, all: boolean): Promise<{ skill?: SkillItem }>
    }

    /** The page's start loads none of these. */
    CourseLessonSync?: CourseLessonSync

    /** A page with the earlier chat brings these; this program's own has none of them. */
    LogUtils?: { log: (line: string) => void }
    MessageQueue?: { consumeNext(sessionId: string): void }
    ChatMessagesComponent?: {
      createAiMessageEl(): HTMLElement
      updateAiMessageText(message: HTMLElement, markdown: string): void
      finalizeAiMessage(message: HTMLElement): void
    }

    checkForUpdate?: UpdateChecker['checkForUpdate']
    startUpdatePolling?: UpdateChecker['startUpdatePolling']
    stopUpdatePolling?: UpdateChecker['stopUpdatePolling']
    isUpdateSilentDownloading?: UpdateChecker['isUpdateSilentDownloading']
  }
}
