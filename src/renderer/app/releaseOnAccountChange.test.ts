// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { useUserStore } from '../account/useUserStore'
import { useHomeComposerStore } from '../handOver/useHomeComposerStore'
import { useToolbarStore } from '../models/useToolbarStore'
import { releaseOnAccountChange } from './releaseOnAccountChange'

test('whoever signs in after an expired sign-in finds no choices, unless they are their own', () => {
  const nothing = async () => undefined
  // Each storage call answers undefined, so no saved choice can come from the host.
  const stored = { authStoreGet: nothing, authStoreSet: nothing, authStoreRemove: nothing }
  vi.stubGlobal('api', {
    ...stored,
    getLocale: nothing,
    sandbox: { listLocalModels: async () => [{ model: 'own' }] },
  })
  const user = useUserStore()
  const composer = useHomeComposerStore()
  const signIn = (userId: string) => user.setUser({ userId }, userId)
  releaseOnAccountChange()
  signIn('ann')
  const expert = { id: 'e1', name: 'Expert' }
  composer.setActiveExpert(expert as never)
  useToolbarStore().setSelectedModel('slow')

  // Both stores are read anew on each call, so one function shows the choices before and after a
  // change of account.
  const choices = () => [composer.activeExpert, useToolbarStore().selectedModel.value]
  user.setUser(null)
  // Ann is still the remembered owner when she returns, so nothing is released and both choices
  // survive.
  signIn('ann')
  expect(choices()).toEqual([expert, 'slow'])
  user.setUser(null)
  // Bob differs from the remembered owner. The watcher runs synchronously, so the choices are
  // already gone when the next line looks.
  signIn('bob')
  expect(choices()).toEqual([null, 'kimi-k2.6'])
})
