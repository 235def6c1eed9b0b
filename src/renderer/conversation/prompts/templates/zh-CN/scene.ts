/*
 * Chinese patterns that wrap a user's prompt, with `{{…}}` slots for the values.
 */
import type { SceneTemplates } from '..'

export const scene: SceneTemplates = {
  expertLearningAdvice: '请以「{{name}}」的视角给我学习建议。',
  planPrefix: '请先给出结构化学习计划，再继续回答：{{prompt}}',
  askPrefix: '请先澄清关键问题，再给出简洁建议：{{prompt}}',
  withScene: '场景：{{scene}}\n{{body}}',
}
