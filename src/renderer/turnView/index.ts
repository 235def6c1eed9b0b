export { default as MessageList } from './MessageList.vue'
/** Where the user answers what the agent asked. */
export { default as AskUserFloatingPanel } from './questions/AskUserFloatingPanel.vue'
export { default as ChatAttachmentList } from './attachments/ChatAttachmentList.vue'
/** The assistant's own face. */
export { default as CorvaleAvatar } from './agent/CorvaleAvatar.vue'
export { default as ErrorBlock } from './errors/ErrorBlock.vue'
export { artifactSummary, expertAvatarMap, expertTagsMap } from './hostValues'
