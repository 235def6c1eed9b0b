import { isRecord } from '../../../../shared/isRecord'
import { post } from '../../backend/requestClient'
import { hostLog } from '../../log/hostLog'

const RESOLVE_PLUGIN_PATH = '/zobrin/quenloft/v1/cloud_agent/plugin/resolve'
const CACHE_TTL_MS = 10 * 60 * 1000
const CACHE_MAX_ENTRIES = 500

export type PluginResolveResult =
  | { ok: true; packageUrl: string; pluginName: string }
  | { ok: false; reason: 'missing' | 'unauthorized' | 'network'; detail: string }

const known = new Map<string, { at: number; result: PluginResolveResult }>()
const inflight = new Map<string, Promise<PluginResolveResult>>()

function parseResolveResponse(reply: unknown, slug: string): PluginResolveResult {
  const plugins = isRecord(reply) && Array.isArray(reply.plugins) ? reply.plugins : []
  const item = plugins.filter(isRecord).find((one) => String(one.plugin_slug) === slug)
  const packageUrl = String(item?.package_url ?? '').trim()
  if (!packageUrl)
    return { ok: false, reason: 'missing', detail: `resolve missing for slug=${slug}` }
  return { ok: true, packageUrl, pluginName: String(item?.plugin_name || slug) }
}

async function ask(slug: string): Promise<PluginResolveResult> {
  try {
    const data = { plugin_slugs: [slug] }
    return parseResolveResponse(await post({ url: RESOLVE_PLUGIN_PATH, data }), slug)
  } catch (error) {
    const { status, message } = error as Error & { status?: number }
    const reason = status === 401 ? 'unauthorized' : 'network'
    hostLog.warn(`[resolvePluginPackage] slug=${slug} reason=${reason} detail=${message}`)
    return { ok: false, reason, detail: `resolve http failed (${reason}): ${message}` }
  }
}

async function askAndRemember(slug: string): Promise<PluginResolveResult> {
  const result = await ask(slug)
  if (result.ok) known.set(slug, { at: Date.now(), result })
  else known.delete(slug)
  const [oldest] = known.keys()
  if (known.size > CACHE_MAX_ENTRIES) known.delete(oldest!)
  return result
}

/** Once nothing is to be had at its address, which may have run out. */
export const forgetPluginPackage = (slug: string): void => void known.delete(slug)

/** Where the package of an expert lies at the moment. Never rejects. */
export function resolvePluginPackage(
  slug: string,
  { force = false } = {},
): Promise<PluginResolveResult> {
  const cached = known.get(slug)
  if (!force) {
    const running = inflight.get(slug)
    if (running) return running
    if (cached && Date.now() - cached.at < CACHE_TTL_MS) return Promise.resolve(cached.result)
  }
  const run = askAndRemember(slug).finally(() => {
    if (inflight.get(slug) === run) inflight.delete(slug)
  })
  inflight.set(slug, run)
  return run
}
