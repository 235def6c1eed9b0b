import { showToast, showToastLoading } from '../../feedback/toast'

Object.assign(window, { showToast, showToastLoading })
