import { notAvailableYet } from '../../experts/notAvailableYet'

Object.assign(window, {
  ExpertSkillSync: notAvailableYet(
    'ExpertSkillSync',
    'syncSkills',
    'syncSkillsInBackground',
    'ensureSkillsSynced',
    'composeSkillsSystemPrompt',
    'ensureSkillsBySlug',
  ),
})
