import type { CanvasMaterial } from '../../canvasData/chat/types'
import type { CanvasChatState } from '../workspace/types'

type Chosen = Pick<CanvasChatState, 'materials' | 'autoLoadedMaterials' | 'activeStage'>

/** What a message is about: the chosen materials, or those of the active stage with all that lies in it. */
export function materialsOfCurrentStage(state: Chosen): CanvasMaterial[] {
  const { materials, autoLoadedMaterials, activeStage } = state
  const key = activeStage.value
  if (!key) return materials.value
  const chosen = materials.value.filter(({ stage }) => stage === key || stage?.endsWith(`:${key}`))
  const known = new Set(chosen.map(({ id }) => id))
  return [...chosen, ...autoLoadedMaterials.value.filter(({ id }) => !known.has(id))]
}
