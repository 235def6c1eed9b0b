/** In the order in which they run: later ones use what earlier ones publish. */
const NAMES = [
  'utils/helpers',
  'utils/toast',
  'utils/confirmDialog',
  'utils/eventBus',
  'utils/auth',
  'utils/userScopedStorage',
  'utils/qfApi',
  'utils/expertConfigCache',
  'utils/expertApi',
  'utils/expertSkillSync',
  'utils/expertSkills',
  'utils/skillPrepareDialog',
  'utils/taskStore',
  'utils/draftStore',
  'components/updateChecker',
]

/** As seen from the page's own document. */
export const CLASSIC_SCRIPTS = NAMES.map((name) => `../../dist/renderer/shared/${name}.js`)
