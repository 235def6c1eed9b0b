const MODEL_KEY = 'qf_selected_model'

/** The host's copy of the selected model outlives the page's storage; nobody waits for it. */
export const hostModel = {
  read: async () => window.api.authStoreGet(MODEL_KEY),
  keep: (model: string) => void window.api?.authStoreSet(MODEL_KEY, model).catch(() => {}),
  forget: () => void window.api?.authStoreRemove(MODEL_KEY).catch(() => {}),
}
