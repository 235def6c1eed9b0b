/*
 * Puts questions to a model service over the network, using its key but changing no settings.
 * discover works on what the page has typed, which may not be saved yet, and throws when it fails;
 * probe works on the stored service and reports most failures as an answer with ok set to false.
 * Both look the service up through readProvider and end in discoverCustomModels.
 */
import type { DiscoveredModel } from '../../../shared/customModels'
import type { DiscoverModelsRequest } from '../../../shared/hostServices'
import { messageOf } from '../../../shared/messageOf'
import { checkKey, checkProtocol, checkRoute, isProtocol } from './checkRequest'
import type { CustomModelSettingsOptions } from './customModelSettings'
import { customCredentialRef, keyNameOf, readCustomProviders } from './customProviders'
import { discoverCustomModels } from './discoverCustomModels'

/** Asks the services themselves: which models they offer, and whether they answer at all. */
export function createServiceQuestions(options: CustomModelSettingsOptions) {
  const { getRuntime, vault, network } = options

  async function readProvider(route: string) {
    const { providers } = await readCustomProviders(await getRuntime())
    // A route that isn't stored yet gives an empty provider, so discover also works for a service
    // that is just being added.
    const { [route]: provider = {} } = providers
    // A function, so that the vault is opened only when the key is needed. A service without a key
    // name falls back to the name derived from its route.
    const storedKey = () => vault.get(keyNameOf(provider) || customCredentialRef(route))
    return { provider, storedKey }
  }

  return {
    async discover(request: DiscoverModelsRequest): Promise<DiscoveredModel[]> {
      const route = checkRoute(request.route)
      const typedKey = checkKey(request.apiKey)
      const api = checkProtocol(request.api)
      const { baseURL } = request
      // A refused address ends the call before settings or vault are read.
      await network.validateUrl(baseURL)
      const { storedKey } = await readProvider(route)
      // A typed key wins over the stored one, so a new key can be tried before it is saved.
      const apiKey = typedKey || (await storedKey())
      try {
        return await discoverCustomModels(network, { baseURL, api, apiKey })
      } catch (error) {
        throw new Error(`发现模型失败：${messageOf(error)}`, { cause: error })
      }
    },

    async probe(request: { route: string }): Promise<{ ok: boolean; message: string }> {
      const { provider, storedKey } = await readProvider(checkRoute(request.route))
      const { baseURL, api } = provider
      // Settings can be written by hand, so the stored fields are checked again before use.
      if (typeof baseURL !== 'string' || !URL.canParse(baseURL) || !isProtocol(api))
        return { ok: false, message: '模型地址或协议无效' }
      const apiKey = await storedKey()
      if (!apiKey) return { ok: false, message: '未配置 API Key' }
      try {
        const models = await discoverCustomModels(network, { baseURL, api, apiKey })
        // An empty list counts as a failure here, although the service did answer.
        const ok = models.length > 0
        return { ok, message: ok ? '' : '接口未返回任何模型' }
      } catch (error) {
        return { ok: false, message: messageOf(error) || '连通性检测失败' }
      }
    },
  }
}
