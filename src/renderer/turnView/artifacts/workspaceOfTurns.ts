/*
 * Gives the components of a conversation the workspace of its task, and has its files listed.
 */
import { computed, inject, provide, watch } from 'vue'
import type { ComputedRef, InjectionKey } from 'vue'
import { workspaceOf } from '../../conversation/artifacts/taskWorkspace'
import type { TaskWorkspace } from '../../conversation/artifacts/taskWorkspace'

const WORKSPACE: InjectionKey<ComputedRef<TaskWorkspace | undefined>> = Symbol('workspace')

/** Where the files lie that the turns below show. */
export function provideWorkspace(taskId: () => string | undefined): void {
  const workspace = computed(() => (taskId() ? workspaceOf(taskId()!) : undefined))
  provide(WORKSPACE, workspace)
  // Asks only where no listing exists yet, at once and after each change of workspace.
  watch(workspace, (now) => now?.listing.value ?? now?.listSoon(), { immediate: true })
}

/**
 * Call it only beneath a component that ran `provideWorkspace`.
 */
export const useWorkspace = () => inject(WORKSPACE)!
