import { shallowRef } from 'vue'

/** The task whose conversation the user looks at; empty on every other page. */
export const shownTask = shallowRef('')

/** Page storage keeps it under this name, for what must know it without its page. */
export const SHOWN_TASK_KEY = 'qf_vue_chat_session_id'
