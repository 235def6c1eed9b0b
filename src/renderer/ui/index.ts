// What every area draws with. Names and props say what each is for; colours, sizes and distances are
// in `tokens.css`.

export { default as ActionButton } from './ActionButton.vue'
export { default as IconButton } from './IconButton.vue'
export { default as SymbolIcon } from './SymbolIcon.vue'
export { default as LoadingSpinner } from './LoadingSpinner.vue'

export { default as TextField } from './TextField.vue'
export { default as SearchField } from './SearchField.vue'
export { default as FileChooser } from './FileChooser.vue'
export { default as CheckBox } from './CheckBox.vue'
export { default as ToggleSwitch } from './ToggleSwitch.vue'
export { default as TabBar } from './TabBar.vue'
export { default as CategoryTabs } from './CategoryTabs.vue'
export { default as ScrolledRow } from './ScrolledRow.vue'

export { default as DialogFrame } from './dialog/DialogFrame.vue'
/** A dialog with the answers yes and no. */
export { default as QuestionDialog } from './dialog/QuestionDialog.vue'
export { default as PopupMenu } from './menu/PopupMenu.vue'
export { default as ChoiceMenu } from './menu/ChoiceMenu.vue'
export { default as MenuGroup } from './menu/MenuGroup.vue'
export { default as MenuItem } from './menu/MenuItem.vue'
export { default as SearchedList } from './menu/SearchedList.vue'
/** For a panel beside a button that is no menu, such as a picker with a search field. */
export { usePopup } from './menu/usePopup'
export type { PopupAnchor } from './menu/usePopup'

/** A picture alone above the page, to enlarge, turn and save. */
export { default as ImagePreview } from './imagePreview/ImagePreview.vue'

export { showConfirmDialog, showToast } from './feedback'
export type { ToastType } from './feedback'

export { default as PageFrame } from './PageFrame.vue'
export { default as ContentCard } from './ContentCard.vue'
export { default as CardList } from './CardList.vue'
export { default as TagChip } from './TagChip.vue'
export { default as TaskProviderBadge } from './TaskProviderBadge.vue'
export { default as NoticeBar } from './NoticeBar.vue'

export { default as LoadingSkeleton } from './LoadingSkeleton.vue'
export { default as EmptyState } from './EmptyState.vue'
export { default as ErrorState } from './ErrorState.vue'

export { useStoredFlag } from './useStoredFlag'
