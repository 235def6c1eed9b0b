import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

it('gives back the models that it saved', async () => {
  await startInFreshHome()
  const { customModelsService } = await import('./customModelsService')
  expect(await customModelsService.list()).toEqual({ success: true, models: [] })
  expect(await customModelsService.save([{ id: 'm1' }])).toEqual({ success: true })
  expect(await customModelsService.list()).toEqual({ success: true, models: [{ id: 'm1' }] })
})

it.each([
  ['{"id":"m1"}', { success: true, models: [] }],
  ['[', { success: false, models: [], error: expect.stringContaining('JSON') }],
])('answers a file with %s', async (content, answer) => {
  await startInFreshHome({ '.corvale/models.json': content })
  const { customModelsService } = await import('./customModelsService')
  expect(await customModelsService.list()).toEqual(answer)
})
