import { createPinia, setActivePinia } from 'pinia'

/** Stores are in use before the application is there. */
export const pinia = createPinia()
setActivePinia(pinia)
