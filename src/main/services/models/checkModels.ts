/*
 * Turns the unknown model list of a save request into clean entries, or throws at the first fault
 * with a text for the user. validateCustomModels checks the size of the list and passes one shared
 * set of ids through the checks of its models, which is how duplicates are found. Optional fields
 * that are missing stay missing instead of getting defaults.
 */
import { REASONING_LEVELS } from '../../../shared/customModels'
import type { CustomModelEntry, ReasoningEfforts } from '../../../shared/customModels'
import { isRecord } from '../../../shared/isRecord'
import { isModelInput } from '../../../shared/modelCapabilities'
import type { ModelInput } from '../../../shared/modelCapabilities'
import { LONGEST_MODEL_ID } from './discoverCustomModels'

/**
 * The refusal text in validateCustomModels names this number too, so both have to change together.
 */
const MOST_MODELS = 256
/**
 * A longer model name is cut to this length, not refused.
 */
const LONGEST_NAME = 256
const LONGEST_EFFORT = 128

/**
 * Characters below the space, such as tab and newline, count as control characters.
 */
const hasControlCharacter = (text: string) => [...text].some((character) => character < ' ')

/**
 * Ids are compared after trimming, so 'a' and ' a ' clash. An accepted id joins the set at once,
 * for the models that follow.
 */
function checkId(given: unknown, taken: Set<string>): string {
  const id = typeof given === 'string' ? given.trim() : ''
  if (!id || id.length > LONGEST_MODEL_ID || hasControlCharacter(id) || taken.has(id))
    throw new Error('模型 ID 不能为空或重复')
  taken.add(id)
  return id
}

function checkCapacity(tokens: unknown): number | undefined {
  if (tokens === undefined) return undefined
  // Refuses 0, 1.5, numeric strings and numbers too large to be exact.
  if (!Number.isSafeInteger(tokens) || Number(tokens) <= 0) throw new Error('模型容量必须为正整数')
  return Number(tokens)
}

function checkInput(input: unknown): ModelInput[] | undefined {
  if (input === undefined) return undefined
  // Text is required: ['image'] alone is refused, ['text', 'image'] passes.
  if (!Array.isArray(input) || !input.includes('text') || !input.every(isModelInput))
    throw new Error('输入类型只支持文本和图片')
  // Duplicates are dropped quietly, unlike duplicate ids.
  return [...new Set(input)]
}

/**
 * Null is allowed for 'off' alone; any known level, 'off' included, may have a text that isn't
 * blank.
 */
const isEffort = ([level, value]: [string, unknown]) =>
  REASONING_LEVELS.some((known) => known === level) &&
  (value === null
    ? level === 'off'
    : typeof value === 'string' && value.trim() !== '' && value.length <= LONGEST_EFFORT)

/**
 * At least one level besides 'off' is needed: { off: null, high: 'high' } passes, while { off:
 * null } and {} don't.
 */
const areEfforts = (efforts: unknown): efforts is ReasoningEfforts =>
  isRecord(efforts) &&
  Object.keys(efforts).some((level) => level !== 'off') &&
  Object.entries(efforts).every(isEffort)

function checkEfforts(efforts: unknown): CustomModelEntry['reasoningEfforts'] {
  // False is a value of its own, distinct from undefined, and is kept as such.
  if (efforts === undefined || efforts === false || areEfforts(efforts)) return efforts
  throw new Error('推理强度配置无效')
}

function checkModel(given: unknown, taken: Set<string>): CustomModelEntry {
  const entry = isRecord(given) ? given : {}
  const id = checkId(entry.id, taken)
  const name = typeof entry.name === 'string' ? entry.name.trim().slice(0, LONGEST_NAME) : ''
  const contextWindow = checkCapacity(entry.contextWindow)
  const maxTokens = checkCapacity(entry.maxTokens)
  // Compared only when both are given; equal values pass.
  if (contextWindow && maxTokens && maxTokens > contextWindow)
    throw new Error('输出上限不能大于上下文容量')
  const input = checkInput(entry.input)
  const reasoningEfforts = checkEfforts(entry.reasoningEfforts)
  // Built field by field, so unknown fields fall away. An empty name is left out, but
  // reasoningEfforts is compared with undefined so that false gets through.
  return {
    id,
    ...(name && { name }),
    ...(contextWindow && { contextWindow }),
    ...(maxTokens && { maxTokens }),
    ...(input && { input }),
    ...(reasoningEfforts !== undefined && { reasoningEfforts }),
  }
}

/** The models as they are stored, without whatever else the page sent along. */
export function validateCustomModels(models: unknown): CustomModelEntry[] {
  if (!Array.isArray(models) || models.length === 0 || models.length > MOST_MODELS)
    throw new Error('请添加 1 至 256 个模型')
  const taken = new Set<string>()
  return models.map((model) => checkModel(model, taken))
}
