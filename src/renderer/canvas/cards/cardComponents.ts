import { markRaw } from 'vue'
import type { NodeTypesObject } from '@vue-flow/core'
import AiCardNode from './aiCard/AiCardNode.vue'
import NoteNode from './note/NoteNode.vue'
import ImageNode from './picture/ImageNode.vue'
import StageContainerNode from './stage/StageContainerNode.vue'

/** What draws each kind of node on the board. */
export const CARD_COMPONENTS = {
  image: markRaw(ImageNode),
  note: markRaw(NoteNode),
  ai_card: markRaw(AiCardNode),
  container: markRaw(StageContainerNode),
} as unknown as NodeTypesObject
