import { showConfirmDialog } from '../../feedback/confirmDialog'

Object.assign(window, { showConfirmDialog })
