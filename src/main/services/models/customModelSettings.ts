/*
 * Adds, edits and removes the user's model services across two stores: the runtime's settings and
 * the key vault. A change waits its turn, reads the current services, writes the settings under
 * the expected revision, and only then touches the key and has the runtime sync. The two stores
 * can't be changed in one step, so a key failure after the write is reported in the result, and
 * retryCredential finishes the job. The listing and the questions to services take no turn.
 */
import { createQueue } from '../../../shared/createQueue'
import type {
  CustomProviderSaveRequest,
  CustomProviderWriteResult,
  SettingsRevision,
} from '../../../shared/hostServices'
import { messageOf } from '../../../shared/messageOf'
import { codeOf } from '../localRuntime/codedError'
import type { SettingsOp } from '../localRuntime/settings/zuvSettings'
import { hostLog } from '../log/hostLog'
import { createServiceQuestions } from './askService'
import { checkKey, checkRevision, checkRoute } from './checkRequest'
import { checkSaveRequest } from './checkSaveRequest'
import type { CustomModelVault } from './customModelVault'
import {
  customCredentialRef,
  CUSTOM_MODELS_NS,
  keyNameOf,
  listCustomProviders,
  readCustomProviders,
} from './customProviders'
import { forgetDefaultOf } from './defaultModel'
import { mergeModels } from './mergeModels'
import type { ModelNetwork } from './modelNetwork'
import type { ModelRuntime } from './modelRuntime'

/**
 * What the settings need from outside; createServiceQuestions gets the same object.
 */
export interface CustomModelSettingsOptions {
  getRuntime(): Promise<ModelRuntime>
  vault: CustomModelVault
  network: ModelNetwork
  /** The models that can be chosen may be others now. */
  invalidate(): void
}

/**
 * Turns the runtime's failures into texts for the user and keeps the original error as the cause.
 * Null means the runtime gave no revision.
 */
async function write(
  runtime: ModelRuntime,
  ops: SettingsOp[],
  expectedRevision: SettingsRevision,
): Promise<SettingsRevision | null> {
  // A conflict has to reach the user: a retry on top of newer settings would overwrite what
  // somebody else changed.
  const mutation = { ns: CUSTOM_MODELS_NS, ops, expectedRevision, retryOnConflict: false }
  try {
    return (await runtime.mutateSettings(mutation)).revision ?? null
  } catch (error) {
    const text =
      codeOf(error) === 'CONFLICT'
        ? '配置版本冲突，请刷新后重试；当前草稿未覆盖'
        : '保存模型配置失败，请检查本地运行时并重试'
    throw new Error(text, { cause: error })
  }
}

/** The model services that users add: their settings lie with the runtime, their keys in the vault. */
export function createCustomModelSettings(options: CustomModelSettingsOptions) {
  const { getRuntime, vault, network, invalidate } = options
  const inTurn = createQueue()

  /** One after the other, and never while a model answers. */
  const change = <T>(operation: (runtime: ModelRuntime) => Promise<T>): Promise<T> =>
    inTurn(async () => {
      // Fetched when the turn comes, not when the change was asked for.
      const runtime = await getRuntime()
      return runtime.withModelConfiguration(() => operation(runtime))
    })

  async function forgetKey(route: string): Promise<void> {
    const ref = customCredentialRef(route)
    // The vault's remove rewrites the file and needs a real key store, so it is called only when
    // there is a key to forget.
    if ((await vault.get(ref)) !== undefined) await vault.remove(ref)
  }

  /** Looks first whether the keys can be read, since the runtime would go on without them. */
  async function handOverKeys(runtime: ModelRuntime): Promise<void> {
    await vault.snapshot()
    await runtime.syncCustomCredentials()
  }

  /** The settings are written by now, so a key that doesn't follow is told in the answer. */
  async function applyKey(work: () => Promise<void>, message: string) {
    try {
      await work()
      return { credentialsApplied: true }
    } catch (error) {
      hostLog.warn('[customModels]', message, messageOf(error))
      return { credentialsApplied: false, message }
    } finally {
      // Runs on failure too, because the settings have changed either way.
      invalidate()
    }
  }

  return {
    ...createServiceQuestions(options),

    list: async () => listCustomProviders(await getRuntime(), vault),

    async save(request: CustomProviderSaveRequest): Promise<CustomProviderWriteResult> {
      // What can be refused without the runtime is refused before the change takes its place in
      // the queue.
      const { route, revision, apiKey, fields, models } = checkSaveRequest(request)
      await network.validateUrl(fields.baseURL)
      // Asked before the settings are written, so that no service is saved whose key is sure to
      // fail. An edit without a new key doesn't need the store.
      if (apiKey && !(await vault.available()))
        throw new Error('系统安全存储不可用，无法保存 API Key')
      return change(async (runtime) => {
        // Read within the turn, so this sees what the change before it has left.
        const { providers, directory } = await readCustomProviders(runtime)
        const current = providers[route]
        const known = directory.find(({ id }) => id === route)
        // A route listed under another namespace belongs to a service that isn't the user's, such
        // as 'deepseek'.
        if (known && known.settingsNs !== CUSTOM_MODELS_NS)
          throw new Error('不能覆盖内置模型，请使用新的标识')
        // A service can be in the settings without being in the directory, so both are asked.
        if (request.isNew && (known || current))
          throw new Error('该标识已存在，请更换标识或编辑现有模型')
        // An edit may leave the key out only if the stored service already names one.
        if (!apiKey && !(current && keyNameOf(current)))
          throw new Error('首次添加模型请填写 API Key')

        const ref = customCredentialRef(route)
        // Without a new key apiKeyEnv isn't among the values, so the stored key name stays as it
        // is.
        const values = {
          ...fields,
          models: mergeModels(models, current),
          ...(apiKey && { apiKeyEnv: ref }),
        }
        // Field by field, so that what the page doesn't know of a service stays.
        const ops = Object.entries(values).map(([name, value]): SettingsOp => {
          return { op: 'set', path: ['providers', route, name], value }
        })
        // The settings go first: a conflict throws here, while the old key is still untouched.
        const written = await write(runtime, ops, revision)
        const applied = await applyKey(async () => {
          // The key has to be in the vault before the runtime is told to sync.
          if (apiKey) await vault.set(ref, apiKey)
          await handOverKeys(runtime)
        }, '模型配置已保存，但 API Key 保存或运行时同步失败，请重试凭据')
        return { revision: written, ...applied }
      })
    },

    async remove(request: {
      route: string
      expectedRevision: SettingsRevision
    }): Promise<CustomProviderWriteResult> {
      const route = checkRoute(request.route)
      const revision = checkRevision(request.expectedRevision)
      return change(async (runtime) => {
        const { providers } = await listCustomProviders(runtime, vault)
        // A service that also exists in the base layer isn't removable, since unsetting the user's
        // fields would leave it there.
        if (!providers.some((provider) => provider.route === route && provider.removable))
          throw new Error('只能删除用户新增的模型')
        const ops: SettingsOp[] = [{ op: 'unset', path: ['providers', route] }]
        const written = await write(runtime, ops, revision)
        // The removal is written by now, so a failure to reset the default model doesn't turn it
        // into an error.
        await forgetDefaultOf(runtime, route).catch(() => {})
        const applied = await applyKey(async () => {
          await forgetKey(route)
          await handOverKeys(runtime)
        }, '模型已删除，但安全凭据清理失败，请重试凭据同步')
        return { revision: written, ...applied }
      })
    },

    /** Without a key it cleans up after a service that was removed. */
    async retryCredential(request: { route: string; apiKey?: string }): Promise<void> {
      const route = checkRoute(request.route)
      const apiKey = checkKey(request.apiKey)
      return change(async (runtime) => {
        // Stays outside the try: if the services can't be read, the error leaves before forgetKey
        // could take the service for a removed one.
        const { providers } = await readCustomProviders(runtime)
        try {
          // Otherwise the new key would be stored and deleted again right away, and the call would
          // look like a success.
          if (!providers[route] && apiKey) throw new Error('There is no such service')
          if (apiKey) await vault.set(customCredentialRef(route), apiKey)
          // Reached without a service only when no key was given: this is the cleanup after a
          // removal whose key stayed behind.
          if (!providers[route]) await forgetKey(route)
          await handOverKeys(runtime)
        } catch (error) {
          throw new Error('凭据保存或同步失败，请检查系统安全存储并重试', { cause: error })
        } finally {
          invalidate()
        }
      })
    },
  }
}
