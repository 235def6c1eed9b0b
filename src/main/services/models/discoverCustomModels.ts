import type { DiscoveredModel } from '../../../shared/customModels'
import { isRecord } from '../../../shared/isRecord'
import type { ModelNetwork } from './modelNetwork'
import { readModelList } from './readModelList'
import { describeServiceFailure } from './serviceFailure'

const MOST_MODELS = 256
export const LONGEST_MODEL_ID = 256
/** Shorter ones are placeholders such as "none", which may stand in any answer. */
const SHORTEST_KEY = 8

interface ModelListRequest {
  baseURL: string
  api: string
  apiKey?: string
}

/** Where a service tells its models, and how it wants to be asked. */
function endpointOf({ baseURL, api, apiKey }: ModelListRequest) {
  const root = baseURL.trim().replace(/\/$/, '')
  const accept = 'application/json'
  if (api !== 'anthropic-messages') {
    const headers = { accept, ...(apiKey && { authorization: `Bearer ${apiKey}` }) }
    return { url: `${root}/models`, headers }
  }
  const url = `${root.replace(/\/v1$/, '')}/v1/models?limit=1000`
  const version = { 'anthropic-version': '2023-06-01' }
  return { url, headers: { accept, ...version, ...(apiKey && { 'x-api-key': apiKey }) } }
}

/** Services answer with a list, or with a record whose names are the models. */
function rowsIn({ data, models }: Record<string, unknown>): Array<Record<string, unknown>> {
  if (Array.isArray(data)) return data.filter(isRecord)
  const rows = Object.entries(isRecord(models) ? models : {})
  return rows.map(([id, row]) => ({ ...(isRecord(row) && row), id }))
}

/** An address that lacks its last part mostly leads to the service's own web page. */
function parseAnswer(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch (error) {
    const { message } = error as Error
    throw new Error(`该地址返回的不是模型列表，请检查 Base URL（${message}）`)
  }
}

function readModels(answer: unknown): DiscoveredModel[] {
  if (!isRecord(answer)) throw new Error('模型发现返回无效数据')
  const found = new Map<string, DiscoveredModel>()
  for (const { id, name, display_name: displayName } of rowsIn(answer)) {
    if (typeof id !== 'string' || !id.trim() || id.length > LONGEST_MODEL_ID) continue
    const label = typeof name === 'string' ? name : displayName
    if (!found.has(id)) found.set(id, { id, ...(typeof label === 'string' && { name: label }) })
  }
  return [...found.values()].slice(0, MOST_MODELS)
}

/** Asks a service which models it offers. */
export async function discoverCustomModels(
  network: ModelNetwork,
  request: ModelListRequest,
): Promise<DiscoveredModel[]> {
  const { apiKey = '' } = request
  const { url, headers } = endpointOf(request)
  const { status, body } = await readModelList(network, new URL(url), headers)
  // Some services repeat the key that they refuse, and what they say is shown and logged.
  const text = apiKey.length < SHORTEST_KEY ? body : body.replaceAll(apiKey, '***')
  if (status !== 200) throw new Error(describeServiceFailure(status, text))
  return readModels(parseAnswer(text))
}
