import { t } from '../../../i18n'
import { element, symbol } from '../../../ui/element'
import { panel } from '../panel'

/** A button that the panel's one click listener serves. */
export function actionButton(action: string, label: string, icon: Element, path?: string) {
  return element(
    'button',
    'task-space__icon-btn',
    { type: 'button', title: label, 'aria-label': label, 'data-action': action, 'data-path': path },
    icon,
  )
}

/** A local file lies on this machine already, so it is shown in its folder; any other is saved. */
export const previewPrimaryAction = (path: string, taskId = ''): HTMLElement =>
  panel().isLocalTask(taskId)
    ? actionButton('reveal-in-folder', t('taskSpace.openInFolder'), symbol('folder_open'), path)
    : actionButton(
        'download',
        t('taskSpace.download'),
        panel().navIcon('download', 'download'),
        path,
      )
