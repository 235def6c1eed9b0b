import { watchDebounced } from '@vueuse/core'
import { inject, onScopeDispose, provide, shallowRef, watch } from 'vue'
import type { InjectionKey, ShallowRef } from 'vue'
import { wait } from '../../../shared/wait'
import {
  persistWorkspaceFileSizes,
  readPersistedWorkspaceFileSizes,
} from '../../conversation/artifacts/keptFileSizes'
import { isArtifactExistenceSuspended, isOfflineCacheTask } from '../../tasks/offlineCacheState'
import {
  getWorkspaceScan,
  invalidateWorkspaceFileSizes,
} from '../../conversation/artifacts/workspaceScan'
import type { ChatTurn } from '../../conversation/chatTurn'

const SETTLE_MS = 100
const SCAN_RETRY_INTERVAL_MS = 600
const SCAN_RETRY_TIMEOUT_MS = 8000

/** What all turns of a conversation know of its workspace. */
export interface WorkspaceFiles {
  sizes: Readonly<ShallowRef<ReadonlyMap<string, number>>>
  /** Null until a listing could tell which files exist. */
  knownPaths: Readonly<ShallowRef<ReadonlySet<string> | null>>
}

const FILES: InjectionKey<WorkspaceFiles> = Symbol('workspaceFiles')

/** Changes with every file that finished turns touched, also when one was only written again. */
const filesKey = (turns: ChatTurn[]): string =>
  turns
    .filter(({ status }) => status !== 'streaming')
    .flatMap(({ artifacts }) => artifacts)
    .map(({ path, operation = '', edits }) => `${path}:${operation}:${edits?.length ?? 0}`)
    .join('|')

/** One listing serves all turns, however many of them show files. */
export function provideWorkspaceFiles(
  turns: () => ChatTurn[],
  sessionKey: () => string | undefined,
): void {
  const sizes = shallowRef<ReadonlyMap<string, number>>(new Map())
  const knownPaths = shallowRef<ReadonlySet<string> | null>(null)
  let sizeLoadSeq = 0
  onScopeDispose(() => sizeLoadSeq++)

  function scan(key?: string) {
    invalidateWorkspaceFileSizes(key)
    return getWorkspaceScan(key)
  }

  async function loadFileSizes(key?: string): Promise<void> {
    const seq = ++sizeLoadSeq
    sizes.value = readPersistedWorkspaceFileSizes(key) ?? sizes.value
    let found = await scan(key)
    const deadline = Date.now() + SCAN_RETRY_TIMEOUT_MS
    // A workspace that is still being set up can't be listed.
    const isUnknown = () => found.sizes.size === 0 && !found.paths
    while (isUnknown() && !isOfflineCacheTask(key ?? '') && Date.now() < deadline) {
      await wait(SCAN_RETRY_INTERVAL_MS)
      if (seq !== sizeLoadSeq) return
      found = await scan(key)
    }
    if (seq !== sizeLoadSeq) return
    if (found.sizes.size > 0) {
      sizes.value = found.sizes
      persistWorkspaceFileSizes(key, found.sizes)
    }
    if (key && found.paths && !isArtifactExistenceSuspended(key)) knownPaths.value = found.paths
  }

  watch(sessionKey, () => {
    sizes.value = new Map()
    knownPaths.value = null
  })
  // A past that is replayed brings files turn by turn.
  watchDebounced(
    [sessionKey, () => filesKey(turns())] as const,
    ([key, files]) => void (files && loadFileSizes(key)),
    { immediate: true, debounce: SETTLE_MS },
  )
  provide(FILES, { sizes, knownPaths })
}

export const useWorkspaceFiles = (): WorkspaceFiles => inject(FILES)!
