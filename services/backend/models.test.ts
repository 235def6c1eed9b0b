/*
 * Checks against a running workplace that the model routes refuse callers without a token and
 * answer from the service's own list.
 */
import { expect, test } from 'vitest'
import { startWorkplace } from '../testing/workplace'

const workplace = await startWorkplace()
const base = '/zobrin/quenloft/v1/cloud_agent'

test('only signed-in users get models, and only those that answer', async () => {
  expect((await workplace.post(`${base}/user_key/models`, {})).status).toBe(401)
  const token = await workplace.signIn()
  const { code, models } = (await workplace.post(`${base}/user_key/models`, {}, token)).body
  expect([code, models[0].model_id]).toEqual([0, 'practice'])
  // Announces a model that the service doesn't offer. The refresh must still return the same list
  // as before.
  const announced = { models: [{ model_id: 'unknown' }] }
  const refreshed = await workplace.post(`${base}/models/refresh`, announced, token)
  expect(refreshed.body.models).toEqual(models)
})
