import { shallowRef } from 'vue'

/** The task whose conversation the user looks at; empty on every other page. */
export const shownTask = shallowRef('')
