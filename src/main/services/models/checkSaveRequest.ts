import type { CustomProviderSaveRequest } from '../../../shared/hostServices'
import { validateCustomModels } from './checkModels'
import { checkKey, checkProtocol, checkRevision, checkRoute } from './checkRequest'

const LONGEST_NAME = 256

/** What is to be saved, as it will stand in the settings; fails with a text for the user. */
export function checkSaveRequest(request: CustomProviderSaveRequest) {
  const route = checkRoute(request.route)
  const revision = checkRevision(request.expectedRevision)
  const apiKey = checkKey(request.apiKey)
  const api = checkProtocol(request.api)
  const { displayName, baseURL } = request
  const isNamed = typeof displayName === 'string' && displayName.length <= LONGEST_NAME
  if (!isNamed || typeof baseURL !== 'string') throw new Error('模型字段无效')
  const models = validateCustomModels(request.models)
  const fields = { displayName: displayName.trim() || route, baseURL: baseURL.trim(), api }
  return { route, revision, apiKey, fields, models }
}
