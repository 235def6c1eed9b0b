import { deriveExpertEnforcedSkills } from '../../experts/enforcedSkills'

Object.assign(window, { ExpertSkills: { deriveExpertEnforcedSkills } })
