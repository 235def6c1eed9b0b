import { useRouter } from 'vue-router'
import type { WireId } from '../../canvasData/records'
import { bumpCanvasEditorAccessToken, clearCanvasEditorCachePermit } from '../editorMemory'

/** Opens a canvas as it is stored now, in an editor of its own. */
export function useOpenCanvas() {
  const router = useRouter()
  return (id: WireId) => {
    clearCanvasEditorCachePermit()
    bumpCanvasEditorAccessToken()
    return router.push({ name: 'canvas-editor', params: { id: String(id) } })
  }
}
