import { readonly, ref } from 'vue'
import { t } from '../../../../i18n'
import { showToast } from '../../../../ui/feedback'
import type { CanvasRequestError } from '../../../canvasRequest'
import { getCanvasDetail } from '../../../canvasRequests'
import type { CanvasDetail } from '../../../records'
import type { OutboxContext } from '../context'
import { findCreated } from '../findCreated'
import { findSteps } from '../steps/findSteps'
import { reviveCard } from '../steps/reviveCard'
import type { Step } from '../steps/types'
import { giveUpCanvas } from './giveUpCanvas'
import { judgeFailure } from './judgeFailure'
import { createPauses } from './pauses'
import { createRetry } from './retry'

const MOST_REQUESTS = 6

/** Sends what waits, several requests at a time, and tries again what didn't get through. */
export function createSender(
  context: OutboxContext,
  isOwnersTurn: () => boolean,
  /** Moves wait until nothing has moved for a while. */
  isGathering: () => boolean,
) {
  const { canvasId, changes, unsure, listeners } = context
  const { busy, resting, refused, isFree, awaitArrival } = createPauses(context, pump)
  const requests = new Set<Promise<void>>()
  const uploads = new Set<Promise<void>>()
  /** Requests whose delay was told. */
  const delayed = new Set<string>()
  let holds = 0
  const isOffline = ref(false)
  const retry = createRetry(wake)

  const maySend = () => !context.isStopped && isOwnersTurn()
  const mustLook = () => [...unsure].some(isFree)
  const steps = () => findSteps(context, isFree, isGathering())

  function wake(): void {
    resting.clear()
    changes.keepAgain()
    retry.cancel()
    pump()
  }

  function pump(): void {
    if (changes.isEmpty()) isOffline.value = false
    if (holds > 0 || context.isStopped) return
    if (!isOwnersTurn()) return awaitOwner()
    // Sent again unseen, a creation whose answer got lost would be there twice.
    if (mustLook()) return void readCanvas().catch((error: Error) => rest(unsure, error))
    for (const step of steps()) {
      if (requests.size + uploads.size >= MOST_REQUESTS) return
      start(step)
    }
  }

  /** Whoever's sign-in has expired comes back, and may leave soon after. */
  function awaitOwner(): void {
    if (changes.isEmpty()) return
    retry.relax()
    retry.later()
  }

  function start(step: Step): void {
    const running = step.isUpload ? uploads : requests
    for (const key of step.about) busy.add(key)
    const request = run(step).finally(() => {
      for (const key of step.about) if (!changes.sent.has(key)) busy.delete(key)
      running.delete(request)
      pump()
    })
    running.add(request)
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
    } catch (reason) {
      const error = reason as CanvasRequestError
      const verdict = await judgeFailure(canvasId, error)
      // It is tried again when its owner comes back, who alone may hear of it.
      if (context.isStopped) return
      if (verdict === 'gone') return giveUpCanvas(context, error)
      if (verdict === 'refused') {
        step.refuse(error)
        if (step.change === 'createNode') refused.add(step.about[0]!)
      } else {
        rest(step.about, error)
        isLate = Boolean(error.isLate)
        if (!delayed.has(name)) await tellDelay(step.change, error)
        delayed.add(name)
      }
    }
    for (const key of step.about.filter((one) => changes.sent.has(one)))
      if (isLate) awaitArrival(key)
      else changes.put('sent', key, undefined)
    // Whatever follows finds on disk what was confirmed.
    await changes.saved()
  }

  async function tellDelay(change: Step['change'], { message }: Error): Promise<void> {
    for (const one of listeners) one.onDelayed?.(change, message)
    await changes.saved()
    if (changes.hasUnkept()) showToast(t('canvas.errors.notKept'), 'error')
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
  async function readCanvas(): Promise<CanvasDetail> {
    try {
      return await alone(async () => {
        const canvas = await getCanvasDetail(canvasId)
        findCreated(context, canvas, (key) => busy.has(key))
        for (const id of changes.nodes.keys()) reviveCard(context, id, canvas)
        return canvas
      })
    } catch (error) {
      if ((await judgeFailure(canvasId, error)) === 'gone') giveUpCanvas(context, error as Error)
      throw error
    }
  }

  return {
    /** Tries everything at once. */
    wake,
    /** It was edited, which the backend may like better. */
    offerAgain: (key: string) => void refused.delete(key),
    alone,
    readCanvas,
    awaitArrival,
    isOffline: readonly(isOffline),
    isRunning: () => requests.size + uploads.size + holds > 0,
    isBusy: () => requests.size + uploads.size + holds + steps().length > 0,
    /**
     * Uploads may take long, and go on without an editor; reading a canvas stores nothing. What an
     * account has left waits for its return, and keeps the next one from nothing.
     */
    isIdle: () =>
      !maySend() ||
      (requests.size === 0 &&
        (changes.isEmpty() ||
          (holds === 0 && !mustLook() && steps().every(({ isUpload }) => isUpload)))),
    stop: retry.cancel,
  }
}
