import type { CanvasTemplates } from './canvasTemplates'
import { enUS } from './en-US'
import type { OrganizeTemplates } from './organizeTemplates'
import { zhCN } from './zh-CN'

export interface PromptTemplates {
  system: SystemTemplates
  scene: SceneTemplates
  canvas: CanvasTemplates
  organize: OrganizeTemplates
}

/** Who the agent is, and what it keeps to itself. */
export interface SystemTemplates {
  noBilling: string
  capabilitySecrecy: string
  defaultRole: string
  agentRolePrefix: string
  identityDisclosure: string
  expertRoleWithPlugin: string
  expertInvokePluginLoad: string
  expertInvokeSkillShort: string
  expertIntro: string
  expertSession: string
  expertInvokeSuffix: string
}

/** What wraps the first message, written on the home page. */
export interface SceneTemplates {
  expertLearningAdvice: string
  planPrefix: string
  askPrefix: string
  withScene: string
}

export const getPromptTemplates = (locale: string): PromptTemplates =>
  locale.toLowerCase().startsWith('zh') ? zhCN : enUS
