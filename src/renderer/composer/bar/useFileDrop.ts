import { ref } from 'vue'
import { isPocketDrag, readPocketDrag } from '../../pocket/pocketDrag'
import type { InspirationImage } from '../../pocket/types'

interface Options {
  onFiles(files: File[]): void
  onInspiration(image: InspirationImage): void
}

/** Lets files and pictures of the pocket be dropped anywhere on an element; dropped text stays the editor's business. */
export function useFileDrop({ onFiles, onInspiration }: Options) {
  const isOver = ref(false)
  const isTaken = ({ dataTransfer }: DragEvent) =>
    isPocketDrag(dataTransfer) || (dataTransfer?.types.includes('Files') ?? false)

  return {
    isOver,
    handlers: {
      dragenterCapture: (event: DragEvent) => void (isOver.value = isTaken(event)),
      dragoverCapture(event: DragEvent): void {
        if (isTaken(event)) event.preventDefault()
      },
      dragleave({ currentTarget, relatedTarget }: DragEvent): void {
        if (!(currentTarget as Element).contains(relatedTarget as Node | null)) isOver.value = false
      },
      dropCapture(event: DragEvent): void {
        isOver.value = false
        if (!isTaken(event)) return
        event.preventDefault()
        event.stopPropagation()
        const image = readPocketDrag(event.dataTransfer)
        if (image) onInspiration(image)
        else onFiles([...event.dataTransfer!.files])
      },
    },
  }
}
