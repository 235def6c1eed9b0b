import { showSkillPrepareDialog } from '../../experts/skillPrepareDialog'

Object.assign(window, { showSkillPrepareDialog })
