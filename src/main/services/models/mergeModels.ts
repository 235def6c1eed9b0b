import type { CustomModelEntry } from '../../../shared/customModels'
import type { Fields } from '../localRuntime/settings/records'
import { modelsIn } from './providerProfile'

/** The fields that the page sends whole; one that it leaves out is to go. */
const OWN_FIELDS = ['id', 'name', 'contextWindow', 'maxTokens', 'input', 'reasoningEfforts']

/** Keeps of each stored model what the page doesn't know. */
export function mergeModels(models: CustomModelEntry[], provider: Fields = {}): Fields[] {
  const stored = modelsIn(provider)
  return models.map((entry) => {
    const known = Object.entries(stored.find(({ id }) => id === entry.id) ?? {})
    const others = known.filter(([name]) => !OWN_FIELDS.includes(name))
    return { ...Object.fromEntries(others), ...entry }
  })
}
