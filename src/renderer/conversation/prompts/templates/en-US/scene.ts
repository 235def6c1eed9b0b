/*
 * Wraps a prompt in a request for advice, a plan or questions; `withScene` puts the scene on the
 * line above.
 */
import type { SceneTemplates } from '..'

export const scene: SceneTemplates = {
  expertLearningAdvice: 'Please give me learning advice from the perspective of "{{name}}".',
  planPrefix:
    'Please give a structured learning plan first, then continue with the answer: {{prompt}}',
  askPrefix: 'Please clarify the key questions first, then give concise advice: {{prompt}}',
  withScene: 'Scene: {{scene}}\n{{body}}',
}
