import { notAvailableYet } from '../../experts/notAvailableYet'

Object.assign(window, {
  ExpertSkills: notAvailableYet('ExpertSkills', 'deriveExpertEnforcedSkills'),
})
