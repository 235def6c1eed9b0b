import { nextTick, shallowRef } from 'vue'
import {
  bumpCanvasEditorAccessToken,
  clearCanvasEditorCachePermit,
  clearRememberedCanvasEditorRoute,
} from '../canvas/editorMemory'

const NAMES = ['CanvasEditor']

/** The pages that stay as they are while the user is elsewhere. */
export const keptPages = shallowRef(NAMES)

/** Nobody comes back to what is kept now; an editor that is open gives way to the list. */
export async function releaseKeptPages(): Promise<void> {
  clearRememberedCanvasEditorRoute()
  clearCanvasEditorCachePermit()
  bumpCanvasEditorAccessToken()
  keptPages.value = []
  if (location.hash.startsWith('#/canvas/')) location.hash = '#/canvas'
  await nextTick()
  keptPages.value = NAMES
}
