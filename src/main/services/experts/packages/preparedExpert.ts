import { readFileSync } from 'node:fs'
import { writeWhole } from '../../../../files/writeWhole'
import { LOCAL_EXPERT_BINDING_VERSION } from '../../../../shared/constants'
import { isRecord } from '../../../../shared/isRecord'
import type { ExpertProfile } from '../../../../shared/localRuntime'
import type { BuiltProfile } from './buildProfile'
import { isSafeExpertSlug, preparedFile } from './expertPaths'
import type { ExpertInstallMeta } from './installPackage'

/** Grows when the same package would give another profile. */
const PREPARED_PIPELINE_VERSION = 3

export interface PreparedExpert extends BuiltProfile {
  version: number
  pipelineVersion: number
  slug: string
  name: string
  /** Of the archive that the profile was read from. */
  digest: string
  packageUrl: string
  preparedAt: string
  agentCount: number
}

const isPrepared = (value: unknown): value is PreparedExpert & Record<string, unknown> =>
  isRecord(value) &&
  value.version === LOCAL_EXPERT_BINDING_VERSION &&
  value.pipelineVersion === PREPARED_PIPELINE_VERSION &&
  typeof value.digest === 'string' &&
  isRecord(value.profile) &&
  value.profile.slug === value.slug &&
  typeof value.profile.persona === 'string'

export function readPrepared(home: string, slug: string): PreparedExpert | undefined {
  try {
    const prepared: unknown = JSON.parse(readFileSync(preparedFile(home, slug), 'utf8'))
    return isPrepared(prepared) && prepared.slug === slug ? prepared : undefined
  } catch {
    // It is made again from the package.
    return undefined
  }
}

export function keepPrepared(
  home: string,
  { slug, digest, packageUrl }: ExpertInstallMeta,
  built: BuiltProfile,
): PreparedExpert {
  const prepared = {
    version: LOCAL_EXPERT_BINDING_VERSION,
    pipelineVersion: PREPARED_PIPELINE_VERSION,
    slug,
    name: built.profile.name,
    digest,
    packageUrl,
    ...built,
    preparedAt: new Date().toISOString(),
    agentCount: built.profile.agents.length,
  }
  writeWhole(preparedFile(home, slug), `${JSON.stringify(prepared, null, 2)}\n`)
  return prepared
}

/** What a session on this machine takes on. */
export const readPreparedExpert = (home: string, slug: string): ExpertProfile | undefined =>
  isSafeExpertSlug(slug) ? readPrepared(home, slug)?.profile : undefined
