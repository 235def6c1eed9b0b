/*
 * Wires the parts of the panel together and hands them out as one object. The list feeds the
 * connectivity probes and, through `isLoading`, the lock in `work` that the editor, removal and
 * discovery share. The order of creation matters, since later parts take the earlier ones as
 * arguments.
 */
import { useToolbarStore } from '../../models/useToolbarStore'
import { useCapabilities } from './editor/useCapabilities'
import { useDiscovery } from './editor/useDiscovery'
import { useProviderEditor } from './editor/useProviderEditor'
import { useRebase } from './editor/useRebase'
import { useConnectivity } from './list/useConnectivity'
import { useProviderList } from './list/useProviderList'
import { useProviderRemoval } from './list/useProviderRemoval'
import { usePanelWork } from './usePanelWork'

/** The user's own model services: their list, the one that is edited, and what is done to them. */
export function useCustomModels(onChanged: () => void) {
  const connectivity = useConnectivity()
  const list = useProviderList(({ providers }) => {
    const withKey = providers.filter(({ credentialConfigured }) => credentialConfigured)
    // Runs after each successful reading of the list; services without a key are left out.
    connectivity.probeAll(withKey.map(({ route }) => route))
  })
  const work = usePanelWork(list.isLoading)
  const { loadModels } = useToolbarStore()

  // Runs after a save or a removal; `load` comes last and also sets off new probes.
  async function afterChange(): Promise<void> {
    await loadModels('local', true)
    onChanged()
    await list.load()
  }

  const capabilities = useCapabilities()
  const editor = useProviderEditor(list, work, capabilities, afterChange)
  return {
    list,
    connectivity,
    work,
    editor,
    removal: useProviderRemoval(list, work, editor, afterChange),
    rebase: useRebase(editor, list, work),
    discovery: useDiscovery(editor, work, capabilities),
  }
}

export type CustomModels = ReturnType<typeof useCustomModels>
