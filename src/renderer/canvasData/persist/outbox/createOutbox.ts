import { readonly, ref } from 'vue'
import { wait } from '../../../../shared/wait'
import { getCanvasDetail } from '../../canvasRequests'
import type { CanvasRequestError } from '../../canvasRequest'
import type { CanvasDetail } from '../../records'
import { createAnswers } from './answers'
import { edgeKey, nodeKey } from './context'
import type { OutboxContext, OutboxListener } from './context'
import { createEdits } from './edits'
import { findCreated } from './findCreated'
import { judgeFailure } from './judgeFailure'
import { createPendingChanges } from './pendingChanges'
import { refuseCard } from './refuseCard'
import { createRetry } from './retry'
import { findSteps } from './steps/findSteps'
import type { Step } from './steps/types'
import type { ChangeStore } from './types'

const MOST_REQUESTS = 6
const GATHER_MS = 800
const LONGEST_WAIT_MS = 30_000
const LOOK_MS = 50
/** By then a request that nobody hears of any more was carried out, or never will be. */
const LATEST_ARRIVAL_MS = 60_000

/**
 * Brings the changes of one canvas to the backend. Each waits on disk until it is confirmed;
 * those about one card go one after the other, and the newest value wins.
 */
export function createOutbox(canvasId: number, store: ChangeStore, isOwnersTurn: () => boolean) {
  const changes = createPendingChanges(store)
  const context: OutboxContext = {
    canvasId,
    changes,
    answers: createAnswers(),
    unsure: new Set(),
    storedIds: new Map(),
    listeners: new Set(),
  }
  const busy = new Set<string>()
  /** They wait for another try. */
  const resting = new Set<string>()
  /** They wait for an edit that the backend may like better. */
  const refused = new Set<string>()
  const delayed = new Set<string>()
  const requests = new Set<Promise<void>>()
  let uploads = 0
  let holds = 0
  let isStopped = false
  let gathering: ReturnType<typeof setTimeout> | undefined
  const isOffline = ref(false)
  const retry = createRetry(wake)

  const maySend = () => !isStopped && isOwnersTurn()
  const isFree = (key: string) => !busy.has(key) && !resting.has(key) && !refused.has(key)
  const mustLook = () => [...context.unsure].some(isFree)
  const steps = () => findSteps(context, isFree, gathering !== undefined)

  function wake(): void {
    resting.clear()
    retry.cancel()
    pump()
  }

  function pump(): void {
    if (changes.isEmpty()) isOffline.value = false
    if (holds > 0 || !maySend()) return
    // Sent again unseen, a creation whose answer got lost would be there twice.
    if (mustLook()) return void look()
    for (const step of steps()) {
      if (requests.size + uploads >= MOST_REQUESTS) return
      start(step)
    }
  }

  function start(step: Step): void {
    for (const key of step.about) busy.add(key)
    const request = run(step).finally(() => {
      for (const key of step.about) if (!changes.sent.has(key)) busy.delete(key)
      if (step.isUpload) uploads--
      else requests.delete(request)
      pump()
    })
    if (step.isUpload) uploads++
    else requests.add(request)
  }

  async function run(step: Step): Promise<void> {
    const name = `${step.change} ${step.about[0]}`
    let isLate = false
    for (const key of step.edits ?? step.about) changes.put('sent', key, Date.now())
    try {
      await step.run()
      delayed.delete(name)
      isOffline.value = false
      retry.relax()
    } catch (error) {
      const verdict = await judgeFailure(canvasId, error)
      // It is tried again when its owner comes back, who alone may hear of it.
      if (isStopped) return
      if (verdict === 'gone') return forget(error as Error)
      if (verdict === 'refused') {
        step.refuse(error as Error)
        if (step.change === 'createNode') refused.add(step.about[0]!)
      } else {
        rest(step.about, error as CanvasRequestError)
        isLate = Boolean((error as CanvasRequestError).isLate)
        if (!delayed.has(name))
          for (const one of context.listeners)
            one.onDelayed?.(step.change, (error as Error).message)
        delayed.add(name)
      }
    }
    for (const key of step.about.filter((one) => changes.sent.has(one)))
      if (isLate) awaitArrival(key)
      else changes.put('sent', key, undefined)
    // Whatever follows finds on disk what was confirmed.
    await changes.saved()
  }

  function rest(keys: Iterable<string>, { isUnanswered }: CanvasRequestError): void {
    for (const key of keys) resting.add(key)
    isOffline.value = Boolean(isUnanswered) || !navigator.onLine
    retry.later()
  }

  /** Does it while nothing else about the canvas is on its way. */
  async function alone<T>(work: () => Promise<T>): Promise<T> {
    holds++
    try {
      await Promise.all(requests)
      return await work()
    } finally {
      holds--
      setTimeout(pump)
    }
  }

  /** The canvas as the backend has it. */
  const readCanvas = (): Promise<CanvasDetail> =>
    alone(async () => {
      const canvas = await getCanvasDetail(canvasId)
      findCreated(context, canvas, (key) => busy.has(key))
      return canvas
    })

  async function look(): Promise<void> {
    await readCanvas().catch(async (error: CanvasRequestError) => {
      if ((await judgeFailure(canvasId, error)) === 'gone') forget(error)
      else rest(context.unsure, error)
    })
  }

  /** The canvas is gone. */
  function forget(error: Error): void {
    if (isStopped) return
    for (const id of changes.nodes.keys()) refuseCard(context, id, error)
    changes.clear()
    context.unsure.clear()
    context.answers.refuseAll(error)
    retry.cancel()
  }

  /** Made again meanwhile it would be there twice, and a newer edit would be overwritten. */
  function awaitArrival(key: string): void {
    busy.add(key)
    const arrive = () => {
      if (isStopped) return
      busy.delete(key)
      changes.put('sent', key, undefined)
      pump()
    }
    const latest = changes.sent.get(key)! + LATEST_ARRIVAL_MS
    setTimeout(arrive, Math.min(LATEST_ARRIVAL_MS, latest - Date.now()))
  }

  async function restore(): Promise<void> {
    holds++
    await changes
      .restore()
      .catch((error: Error) => console.warn('[canvas] kept changes not read:', error.message))
    for (const { id, creation, uploadName } of changes.nodes.values())
      if (creation && !uploadName) context.unsure.add(nodeKey(id))
    for (const { id, creation } of changes.edges.values())
      if (creation) context.unsure.add(edgeKey(id))
    // What was under way when the page was left.
    for (const key of changes.sent.keys()) awaitArrival(key)
    holds--
  }

  const cancelGathering = () => {
    clearTimeout(gathering)
    gathering = undefined
  }
  const flush = () => {
    cancelGathering()
    wake()
  }
  /**
   * Uploads may take long, and go on without an editor; reading a canvas stores nothing. What an
   * account has left waits for its return, and keeps the next one from nothing.
   */
  const isIdle = () =>
    !maySend() ||
    (requests.size === 0 &&
      (changes.isEmpty() ||
        (holds === 0 && !mustLook() && steps().every(({ isUpload }) => isUpload))))
  const restored = restore()

  return {
    changes,
    answers: context.answers,
    edits: createEdits(context),
    async readCanvas(): Promise<CanvasDetail> {
      await restored
      try {
        return await readCanvas()
      } catch (error) {
        if ((await judgeFailure(canvasId, error)) === 'gone') forget(error as Error)
        throw error
      }
    },
    /** A name that is still to be stored must not follow this one. */
    async rename(store: () => Promise<unknown>): Promise<void> {
      await restored
      await alone(store)
      changes.put('fields', 'title', undefined)
    },
    /** Everything is stored that can be by now, uploads too. */
    async whenStored(): Promise<void> {
      await restored
      flush()
      const isBusy = () => requests.size + uploads + holds + steps().length > 0
      const end = Date.now() + LONGEST_WAIT_MS
      while ((isBusy() || changes.sent.size > 0) && Date.now() < end) await wait(LOOK_MS)
    },
    /** Something was changed that goes out at once. */
    send(id?: string): void {
      if (id) refused.delete(nodeKey(id))
      wake()
    },
    /** Something was changed that may change again in a moment. */
    sendSoon(): void {
      cancelGathering()
      gathering = setTimeout(flush, GATHER_MS)
    },
    flush,
    cancelGathering,
    isIdle: () => gathering === undefined && isIdle(),
    async whenIdle(): Promise<void> {
      const end = Date.now() + LONGEST_WAIT_MS
      while (!isIdle() && Date.now() < end) await wait(LOOK_MS)
    },
    isOffline: readonly(isOffline),
    /** Until the returned function is called. */
    listen(listener: OutboxListener): () => void {
      context.listeners.add(listener)
      return () => void context.listeners.delete(listener)
    },
    /** No editor shows the canvas, and everything about it is stored. */
    isUnused: () =>
      context.listeners.size === 0 && changes.isEmpty() && requests.size + uploads + holds === 0,
    /** Its owner has left; what waits stays on disk. */
    stop(): void {
      isStopped = true
      cancelGathering()
      retry.cancel()
    },
  }
}

export type Outbox = ReturnType<typeof createOutbox>
