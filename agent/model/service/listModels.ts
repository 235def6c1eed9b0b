/*
 * Asks a service for its list of models and reduces each entry to an id and, where there is one, a
 * name. Failures become errors with a readable reason.
 */
import { reasonWithoutKey } from '../answer/keyFilter'
import { connectionReason, refusalText } from '../failure/reasons'
import type { ModelSettings } from '../settings'

const LIMIT_MS = 15_000

export interface ListedModel {
  id: string
  name?: string
}

type Service = Pick<ModelSettings, 'url' | 'key' | 'api'>

function endpointOf({ url, key, api }: Service): { address: string; headers: HeadersInit } {
  const root = url.replace(/\/+$/, '')
  if (api !== 'anthropic-messages')
    return { address: `${root}/models`, headers: { authorization: `Bearer ${key}` } }
  // Whether or not the address ends in /v1, the path has it exactly once.
  const address = `${root.replace(/\/v1$/, '')}/v1/models?limit=1000`
  return { address, headers: { 'x-api-key': key, 'anthropic-version': '2023-06-01' } }
}

/** The models that a service offers, by its own list. */
export async function listModels(service: Service): Promise<ListedModel[]> {
  const { address, headers } = endpointOf(service)
  const response = await fetch(address, {
    headers,
    // The key is for this address alone.
    redirect: 'error',
    signal: AbortSignal.timeout(LIMIT_MS),
  }).catch((error: unknown) => {
    throw new Error(`无法连接模型服务：${connectionReason(error)}`)
  })
  // Read before the status is checked, since a refusal gives its reason in the body.
  const body = await response.text()
  // A service may repeat the key in its refusal, so the text is filtered before it is shown.
  if (!response.ok)
    throw new Error(reasonWithoutKey(refusalText(response.status, body), service.key))
  const { data = [] } = JSON.parse(body) as {
    data?: Array<{ id: string; name?: string; display_name?: string }>
  }
  return data.map(({ id, name, display_name: displayName }) => ({ id, name: name ?? displayName }))
}
