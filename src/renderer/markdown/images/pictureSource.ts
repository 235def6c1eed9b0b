import { inject, provide } from 'vue'
import type { InjectionKey } from 'vue'
import { SHOWN_TASK_KEY } from '../../tasks/shownTask'

/** The conversation whose files the pictures of a text are. */
export interface PictureSource {
  cacheKey: string
  /** Names its session to the host; empty for the one that all cloud canvases share. */
  hostKey: string
}

const PICTURE_SOURCE: InjectionKey<() => PictureSource> = Symbol('picture source')

export const providePictureSource = (source: () => PictureSource) => provide(PICTURE_SOURCE, source)

function shownTask(): PictureSource {
  const taskId = localStorage.getItem(SHOWN_TASK_KEY) ?? ''
  return { cacheKey: taskId, hostKey: taskId }
}

/** Where nobody says otherwise, it is the task on screen. */
export const usePictureSource = () => inject(PICTURE_SOURCE, () => shownTask, true)
