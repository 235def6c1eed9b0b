/*
 * Keeps two lists of materials: those the user chose, each offered to the composer as a chip, and
 * those loaded with the active stage, which get no chip. Removing a chip takes its material from
 * the chosen list. The chosen list holds the truth; the chips are offered anew from it whenever
 * the composer appears or is unlocked.
 */
import { nextTick, watch } from 'vue'
import type { BoardNode } from '../../canvasData/board/types'
import type { CanvasMaterial } from '../../canvasData/chat/types'
import { t } from '../../i18n'
import type { CanvasChatState } from '../workspace/types'
import { decodeMaterialNodeId, encodeMaterialPath } from './materialPaths'

/**
 * Every type other than a note or a card counts as a picture, unknown ones included.
 */
const isImage = ({ type }: CanvasMaterial) => type !== 'note' && type !== 'ai_card'

const toMaterial = ({ id, type, data }: BoardNode, stage: string): CanvasMaterial => ({
  id: String(id),
  type,
  title: data.title || data.label || t('canvas.material.fallbackMaterial'),
  imageUrl: data.image_url || '',
  ...(data.image_id !== undefined && { imageId: String(data.image_id) }),
  stage,
  content: data.content,
  cardSource: data.card_source,
})

/** Takes from the board what the next message is about. */
export function createStageMaterials(state: CanvasChatState, isLocked: () => boolean) {
  const { materials, autoLoadedMaterials, activeStage, learningInputRef } = state

  /** A composer that is locked refuses it; the chip follows later. */
  const offerChip = (material: CanvasMaterial) =>
    learningInputRef.value?.addExternalAttachment({
      name: material.title,
      filePath: encodeMaterialPath(material.id),
      type: isImage(material) ? 'image' : 'file',
      previewSrc: material.imageUrl || undefined,
    })

  const stopWatching = watch(
    () => Boolean(learningInputRef.value) && !isLocked(),
    (isOpen) => {
      // Waiting for the next tick lets Vue render the unlocked composer before the chips are
      // offered.
      if (isOpen) void nextTick(() => materials.value.forEach(offerChip))
    },
    { immediate: true },
  )

  function setActiveStage(stageKey: string): void {
    // Materials of another stage must not stay in the next message; setting the same stage again
    // keeps them.
    if (stageKey !== activeStage.value) autoLoadedMaterials.value = []
    activeStage.value = stageKey
  }

  return {
    setActiveStage,
    autoLoadStageMaterials(stageKey: string, nodes: BoardNode[]): void {
      // The stage is set first, since a change of stage empties the list that the next line fills.
      setActiveStage(stageKey)
      autoLoadedMaterials.value = nodes.map((node) => toMaterial(node, stageKey))
    },
    addMaterial(material: CanvasMaterial): boolean {
      // A duplicate also answers true, as the material is in the list either way, but it gets no
      // second chip.
      if (materials.value.some(({ id }) => id === material.id)) return true
      materials.value = [...materials.value, material]
      offerChip(material)
      return true
    },
    onInputAttachmentRemove({ filePath }: { filePath?: string }): void {
      // Chips of ordinary files have no material path; they decode to undefined and leave the list
      // alone.
      const nodeId = decodeMaterialNodeId(filePath)
      if (nodeId) materials.value = materials.value.filter(({ id }) => id !== nodeId)
    },
    stopWatching,
  }
}
