import { ref } from 'vue'
import type { TaskType } from '../../../shared/taskType'
import { isCanvasTaskTypeLocked } from '../../tasks/taskTypes'
import type { CanvasChatState } from './types'

/** Lets the user choose where a canvas's agent runs, until the first message has settled it. */
export function createTaskTypeChoice(state: CanvasChatState) {
  const override = ref<TaskType>()

  function choose(value: TaskType): void {
    if (value === state.sessionTaskType.value) return
    override.value = state.sessionTaskType.value = value
    state.isSwitchPending.value = true
  }

  return {
    override: () => override.value,
    pickTaskType(value: TaskType): void {
      const isLocked = isCanvasTaskTypeLocked({
        runtimeMode: state.canvasRuntimeMode.value,
        hadSessionBeforeInit: state.canvasHasSession.value,
        turnCount: state.store.turns.length,
      })
      if (!isLocked) choose(value)
    },
    /** A message that waits goes where it was meant to go, as long as no agent has answered elsewhere. */
    settleTaskType(value: TaskType): void {
      if (!state.canvasRuntimeMode.value && state.store.turns.length === 0) choose(value)
    },
  }
}

export type TaskTypeChoice = ReturnType<typeof createTaskTypeChoice>
