import type { Page } from 'puppeteer-core'
import { afterAll, beforeAll } from 'vitest'
import { openStage } from './openStage'

/** One stage for all tests of a file. */
export function useStage(script: string): { page: Page } {
  const stage = {} as Awaited<ReturnType<typeof openStage>>
  beforeAll(async () => void Object.assign(stage, await openStage(script)))
  afterAll(() => stage.close?.())
  return stage
}
