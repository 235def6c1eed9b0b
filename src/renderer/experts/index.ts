export { default as AvatarHoverCard } from './detail/AvatarHoverCard.vue'
export { default as ExpertAvatar } from './ExpertAvatar.vue'
export { default as ExpertDetailDialog } from './detail/ExpertDetailDialog.vue'
export { default as ExpertPickerPopover } from './picker/ExpertPickerPopover.vue'
/** Pages that host the pocket find how in it, and what passes between them in `pocket/types`. */
export { default as InspirationPocket } from './pocket/InspirationPocket.vue'
