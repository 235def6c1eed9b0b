import { isRecord } from '../../../../shared/isRecord'
import { messageOf } from '../../../../shared/messageOf'
import { recordsIn } from './records'
import type { Fields, SettingsCall } from './records'
import { asSettingsError, ZuvSettingsError } from './zuvSettingsError'

/** What the runtime holds under one name: a layer that it ships with, and the user's over it. */
export interface SettingsNamespaceView {
  ns: string
  revision?: number | string
  schema?: unknown
  value: Fields
  /** The same as `value`. */
  values: Fields
  base?: Fields
  user?: Fields
  autoGenerate: boolean
}

export interface SettingsOp {
  op: 'set' | 'unset'
  path: string[]
  value?: unknown
}

export interface SettingsMutation {
  ns: string
  ops: SettingsOp[]
  /** What the change was computed against. */
  expectedRevision?: number | string
  retryOnConflict?: boolean
}

const CREDENTIAL_REF_PATTERN = /^[A-Za-z_][A-Za-z0-9_]*$/

const plainRef = (ref: string) => ref.replace(/^env:/, '')

function toView(reply: unknown, ns = ''): SettingsNamespaceView {
  const record = isRecord(reply) ? reply : {}
  const { revision, schema, base, user } = record
  const value = [record.value, record.values].find(isRecord) ?? {}
  return {
    ns: typeof record.ns === 'string' && record.ns ? record.ns : ns,
    ...(typeof revision === 'number' || typeof revision === 'string' ? { revision } : {}),
    ...(schema !== undefined && { schema }),
    value,
    values: value,
    ...(isRecord(base) && { base }),
    ...(isRecord(user) && { user }),
    autoGenerate: record.autoGenerate === true,
  }
}

/** The runtime's settings and credentials. */
export function createZuvSettings(call: SettingsCall) {
  async function describe(): Promise<{ namespaces: SettingsNamespaceView[] }> {
    const namespaces = recordsIn(await call('settings/describe', {}), 'namespaces')
      .map((record) => toView(record))
      .filter(({ ns }) => ns)
    if (namespaces.length > 0) return { namespaces }
    throw new ZuvSettingsError('RPC_ERROR', 'settings/describe 未返回任何 namespace')
  }

  async function revisionOf(name: string) {
    return (await describe()).namespaces.find(({ ns }) => ns === name)?.revision
  }

  async function send({ ns, ops }: SettingsMutation, expectedRevision?: number | string) {
    const known = expectedRevision === undefined ? {} : { expectedRevision }
    return toView(await call('settings/mutate', { ns, ops, ...known }), ns)
  }

  return {
    describe,

    /** A change that somebody else's has overtaken is tried once more, unless that isn't wanted. */
    async mutate(mutation: SettingsMutation): Promise<SettingsNamespaceView> {
      const { ns, expectedRevision, retryOnConflict = true } = mutation
      const revision = expectedRevision ?? (await revisionOf(ns))
      try {
        return await send(mutation, revision)
      } catch (error) {
        if (!/conflict/i.test(messageOf(error))) throw asSettingsError(error)
        if (!retryOnConflict) throw new ZuvSettingsError('CONFLICT', '配置已修改，请刷新后重试')
      }
      const fresh = await revisionOf(ns)
      return send(mutation, fresh).catch((error: unknown) => {
        const message = `设置冲突（重读后仍失败）：${messageOf(error)}`
        throw new ZuvSettingsError('CONFLICT', message)
      })
    },

    async describeCredentials(given: string[]) {
      const refs = given.map(plainRef).filter(Boolean)
      if (refs.length === 0) return []
      const reply = await call('credentials/describe', { refs })
      const known = new Map(Object.entries(isRecord(reply) ? reply : {}))
      return refs.map((ref) => {
        const record = known.get(ref)
        return { ref, configured: isRecord(record) && record.configured === true }
      })
    },

    async setCredential(given: string, value: string): Promise<void> {
      const ref = plainRef(given)
      if (!CREDENTIAL_REF_PATTERN.test(ref)) {
        const message = `凭据 ref 不合法：${given}（应为环境变量名，如 MINIMAX_CN_API_KEY）`
        throw new ZuvSettingsError('INVALID_REF', message)
      }
      await call('credentials/set', { ref, value })
    },
  }
}
