import { askUserQuestionTool } from './askUserQuestion'
import { copyTool } from './files/copyTool'
import { editTool } from './files/editTool'
import { readTool } from './files/readTool'
import { globTool, grepTool } from './files/searchTools'
import { writeTool } from './files/writeTool'
import { updatePlanTool } from './updatePlan'

export { commandTool } from './command/commandTool'
export { wasPlanning, withPlanMode } from './planMode'
export type { ReviewPlan } from './planMode'
export { cloudSkillTool, listSkills, skillTool } from './skill'
export { subAgentTool } from './subAgent'
export type { Delegate } from './subAgent'
export type { Call, Tool } from './tool'
export { webSearchTool } from './webSearch'
export type { SearchWeb } from './webSearch'

/** What every agent can do in its workspace. */
export const WORKSPACE_TOOLS = [
  readTool,
  writeTool,
  editTool,
  copyTool,
  globTool,
  grepTool,
  askUserQuestionTool,
]

/** Those of an agent whose page also shows the steps of its work. */
export const CLOUD_TOOLS = [...WORKSPACE_TOOLS, updatePlanTool]
