import type { CanvasMetaCache } from '../../../../shared/hostServices'

/** Remembers into which canvas a conversation was organised, for when the backend is away. */
export async function writeCanvasMeta(
  taskId: string,
  { id, title = '' }: { id: number; title?: string },
): Promise<void> {
  if (!taskId || !Number.isInteger(id) || id <= 0) return
  await window.api?.chatCache.saveCanvasMeta(taskId, { id, title }).catch(() => {})
}

export async function readCanvasMeta(taskId: string): Promise<CanvasMetaCache | undefined> {
  if (!taskId) return undefined
  return (await window.api?.chatCache.loadCanvasMeta(taskId).catch(() => null)) ?? undefined
}
