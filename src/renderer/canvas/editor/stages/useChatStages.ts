import { useEventListener } from '@vueuse/core'
import { watch } from 'vue'
import type { BoardFlow } from '../flow/useBoardFlow'
import type { EditorBoard } from '../types'
import { isColumn } from './columnNodes'

const CLICK_ECHO_MS = 300
const NOT_EMPTY =
  '.vue-flow__node, .vue-flow__edge, .vue-flow__edges, .vue-flow__panel, [role="toolbar"], [role="dialog"]'

/** The stage that is clicked or selected is the one that the chat beside the board speaks about. */
export function useChatStages(board: EditorBoard, flow: BoardFlow): void {
  let lastClick = 0
  const chatOf = () => board.chatPanel.value?.chat

  function discuss(stageKey: string): void {
    const chat = chatOf()
    if (!chat) return
    chat.setActiveStage(stageKey)
    if (chat.activeStage.value && !chat.stageMeta.value?.tag)
      console.warn('[CanvasEditor] the chat knows no stage', stageKey)
    const materials = board.getStageMaterials(stageKey)
    if (materials.length) chat.autoLoadStageMaterials(stageKey, materials)
  }

  flow.onNodeClick(({ node }) => {
    if (node.type !== 'container') return
    lastClick = Date.now()
    const chat = chatOf()
    if (!chat) return
    chat.chatVisible.value = board.isChatShown.value = true
    discuss(node.data.stage_key)
  })

  watch(
    () => board.selectedNodes.value.find(isColumn)?.data.stage_key,
    (stageKey) => stageKey && discuss(stageKey),
  )

  useEventListener(board.element, 'click', ({ target }) => {
    if ((target as Element).closest(NOT_EMPTY) || Date.now() - lastClick < CLICK_ECHO_MS) return
    const chat = chatOf()
    if (chat?.activeStage.value) chat.setActiveStage('')
  })
}
