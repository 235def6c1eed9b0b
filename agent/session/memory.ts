import { createHash } from 'node:crypto'
import { appendFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { ModelMessage } from 'ai'
import { writeWhole } from '../../src/files/writeWhole'

/** A part of a conversation as a model has read it, in which every call has its result. */
export interface MemoryStep {
  /** All that the session's history holds up to this place is in it, or in those before it. */
  offset: number
  /** Who answered: others don't take its thoughts back. */
  service: string
  /** How many tokens its model counts for one that is estimated. */
  scale?: number
  /** How many messages it has failed to sum up. */
  unsummed?: number
  /** How many of the user's messages it isn't told, since it keeps too little in mind. */
  forgotten?: number
  messages: ModelMessage[]
}

/** What a model was told and has said, word for word: services know again only what stays the same. */
export interface Memory {
  readonly steps: readonly MemoryStep[]
  add(step: MemoryStep): void
  /** Forgets all steps but this one. */
  replace(step: MemoryStep): void
}

interface Picture {
  type: 'image'
  image: string
}

const isPicture = (value: unknown): value is Picture =>
  (value as Picture | null)?.type === 'image' && typeof (value as Picture).image === 'string'

/** Pictures lie in files of their own, each once however often it was shown. */
export function openMemory(folder: string): Memory {
  const file = path.join(folder, 'messages.jsonl')

  function keepPicture(_name: string, value: unknown): unknown {
    if (!isPicture(value)) return value
    const { image, ...others } = value
    const picture = createHash('sha256').update(image).digest('hex')
    const own = path.join(folder, picture)
    if (!existsSync(own)) writeWhole(own, Buffer.from(image, 'base64'))
    return { ...others, type: 'kept-image', picture }
  }

  function findPicture(_name: string, value: { type?: string; picture?: string } | null): unknown {
    if (value?.type !== 'kept-image' || !value.picture) return value
    const { picture, ...others } = value
    const image = readFileSync(path.join(folder, path.basename(picture)), 'base64')
    return { ...others, type: 'image', image }
  }

  const toLine = (step: MemoryStep) => `${JSON.stringify(step, keepPicture)}\n`

  /** What comes after a line that can't be read is told by the session's history. */
  function read(): { steps: MemoryStep[]; isWhole: boolean } {
    const steps: MemoryStep[] = []
    const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : []
    const isEnded = !lines.pop()
    try {
      for (const line of lines) steps.push(JSON.parse(line, findPicture))
      return { steps, isWhole: isEnded }
    } catch {
      return { steps, isWhole: false }
    }
  }

  const { steps, isWhole } = read()
  /** The file holds all steps, so that one more can follow them. */
  let isComplete = isWhole

  /** A memory that can't be written, as on a full disk, is rebuilt from the history later. */
  function write(change: () => void): void {
    try {
      change()
      isComplete = true
    } catch (error) {
      isComplete = false
      console.error(`What a model remembers can't be kept: ${(error as Error).message}`)
    }
  }
  const writeAll = () => writeWhole(file, steps.map(toLine).join(''))

  return {
    steps,
    add(step): void {
      steps.push(step)
      write(() => {
        if (!isComplete) return writeAll()
        mkdirSync(folder, { recursive: true })
        appendFileSync(file, toLine(step), { mode: 0o600 })
      })
    },
    replace(step): void {
      steps.splice(0, Infinity, step)
      write(writeAll)
    },
  }
}
