import type { SkillReference } from '../../handOver/types'

/** A chosen skill on its way into the cloud. */
export interface CloudUpload {
  skill: SkillReference
  provisionBySlug: boolean
  /** "silent" is an upload that its user wasn't asked about. */
  stage: 'asking' | 'uploading' | 'silent'
}
