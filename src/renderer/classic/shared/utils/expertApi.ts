import { notAvailableYet } from '../../experts/notAvailableYet'

Object.assign(window, {
  ExpertApi: notAvailableYet(
    'ExpertApi',
    'getExpertListV2',
    'getCategoryList',
    'resolveOtherCategoryId',
    'getExpertFieldList',
    'getExpertDistillSkills',
    'getExpertChatConfig',
    'getAvailableSkills',
    'getExpertSkills',
    'bindSkill',
    'unbindSkill',
    'uploadSkill',
  ),
})
