import { createExpertSkillSync } from '../../experts/expertSkillSync'

Object.assign(window, { ExpertSkillSync: createExpertSkillSync() })
