/*
 * Turns a recreate reply of unknown shape into a complete outcome. Missing texts become empty
 * strings, so the rollback code can test the links for emptiness before it connects.
 */
import type { RecreateOutcome } from '../../../../shared/hostServices'

const toCamel = (name: string) =>
  name.replace(/_(\w)/g, (_, letter: string) => letter.toUpperCase())

/** The backend spells its fields in snake or in camel case. */
export function toRecreateOutcome(reply: unknown): RecreateOutcome {
  const record = (typeof reply === 'object' && reply ? reply : {}) as Record<string, unknown>
  // The snake case field wins unless it is null or undefined: 'e2b_data_endpoint' is tried before
  // 'e2bDataEndpoint'.
  const field = (name: string) => record[name] ?? record[toCamel(name)]
  const text = (name: string) => String(field(name) ?? '')
  // Any other action, or none, counts as recreated, and then the skills are lost whatever the
  // reply says. For a restored sandbox, just a literal true marks them as lost.
  const isRestored = text('action').toUpperCase() === 'RESTORED'
  const checkpointCreatedAt = text('checkpoint_created_at')
  // A value that isn't a number, such as a date text, becomes NaN here and ends up as 0 below.
  const expireAt = Number(field('expire_at') ?? 0)
  return {
    action: isRestored ? 'RESTORED' : 'RECREATED',
    restoredAt: text('restored_at') || checkpointCreatedAt,
    checkpointCreatedAt,
    skillsLost: isRestored ? field('skills_lost') === true : true,
    message: text('message'),
    links: {
      sandboxId: text('sandbox_id'),
      runtimeId: text('runtime_id'),
      sessionId: text('session_id'),
      link: text('link'),
      token: text('token'),
      e2bDataEndpoint: text('e2b_data_endpoint'),
      clusterDomainSuffix: text('cluster_domain_suffix'),
      boxUrl: text('box_url'),
      expireAt: Number.isFinite(expireAt) ? expireAt : 0,
    },
  }
}
