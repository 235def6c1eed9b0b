import { createModelAgent } from '../../agent'
import type { Agent } from '../../agent'
import { REASONING_LEVELS } from '../../src/shared/customModels'
import type { CustomModelEntry } from '../../src/shared/customModels'
import type { Credentials } from '../credentials'
import { failure } from '../failure'
import type { ModelService } from './modelServices'

/** Room for a thought and a long file, where services themselves end answers early; one that takes less says so. */
const USUAL_LONGEST_ANSWER = 16_384

const longestAnswer = ({ maxTokens, contextWindow = Infinity }: CustomModelEntry) =>
  maxTokens ?? Math.min(USUAL_LONGEST_ANSWER, Math.floor(contextWindow / 2))

/** Nobody chooses how hard a model thinks: it is the middle, or else the least that it offers. */
export function effortOf({ reasoningEfforts: efforts }: CustomModelEntry): string | undefined {
  if (!efforts) return undefined
  const [, ...levels] = REASONING_LEVELS
  return efforts.medium ?? levels.map((level) => efforts[level]).find(Boolean) ?? undefined
}

export const seesPictures = ({ input }: CustomModelEntry) => input?.includes('image') ?? true

/** Has a model of a service answer, with the service's key as it is now. */
export function createServiceAgent(
  { name, baseURL, api, keyName }: ModelService,
  entry: CustomModelEntry,
  credentials: Credentials,
): Agent {
  const key = credentials.valueOf(keyName)
  if (!key) throw failure('MODEL_KEY_MISSING', `「${name}」缺少 API Key，请在设置中重新填写`)
  return createModelAgent({
    url: baseURL,
    key,
    model: entry.id,
    api,
    maxTokens: longestAnswer(entry),
    contextWindow: entry.contextWindow,
    effort: effortOf(entry),
    seesPictures: seesPictures(entry),
  })
}
