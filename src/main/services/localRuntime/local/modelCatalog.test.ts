/*
 * Checks that a provider group lacking `models` adds nothing, while the next group's model is
 * listed with its id as label.
 */
import { expect, test } from 'vitest'
import { createModelCatalogCache } from './modelCatalog'

test('a provider without models hides none of the others', async () => {
  const groups = [{ provider: 'empty' }, { provider: 'own', models: [{ id: 'small' }] }]
  const { list } = createModelCatalogCache(async () => ({ groups }))
  expect(await list()).toEqual([{ provider: 'own', model: 'small', label: 'small' }])
})
