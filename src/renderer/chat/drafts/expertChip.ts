import type { HomeExpertLite } from '../../handOver/homeExpert'
import type { ExpertSelection } from '../../handOver/types'

/** How the composer shows an expert. */
export const toChip = ({ agent_code, name, avatar }: HomeExpertLite): ExpertSelection => ({
  id: agent_code,
  name,
  avatar,
})

/** As much of an expert as the composer knows. */
export const fromChip = ({ id, name, avatar }: ExpertSelection): HomeExpertLite => ({
  id: 0,
  name,
  desc: '',
  avatar,
  agent_code: id,
  rawExpertId: id,
})
