import type { CanvasMaterial } from '../../canvasData/chat/types'
import type { CanvasChatState } from '../workspace/types'

/** What a message is about: all that the user chose, and what else lies in the active stage. */
export function materialsOfMessage({
  materials,
  autoLoadedMaterials,
}: Pick<CanvasChatState, 'materials' | 'autoLoadedMaterials'>): CanvasMaterial[] {
  const chosen = new Set(materials.value.map(({ id }) => id))
  return [...materials.value, ...autoLoadedMaterials.value.filter(({ id }) => !chosen.has(id))]
}
