import { notAvailableYet } from '../../experts/notAvailableYet'

Object.assign(window, notAvailableYet('window', 'showSkillPrepareDialog'))
