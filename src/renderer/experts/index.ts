export { default as AvatarHoverCard } from './detail/AvatarHoverCard.vue'
export { default as ExpertAvatar } from './ExpertAvatar.vue'
export { default as ExpertDetailDialog } from './detail/ExpertDetailDialog.vue'
export { default as ExpertPickerPopover } from './picker/ExpertPickerPopover.vue'
