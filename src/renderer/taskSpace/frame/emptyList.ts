/*
 * Builds the notices that stand where a list has nothing to show, a symbol followed by a text that
 * is translated at each call.
 */
import { t } from '../../i18n'
import { element, symbol } from '../../ui/element'

export const emptyNotice = (icon: string, text: string, className = '') =>
  element(
    'div',
    `task-space__empty ${className}`.trim(),
    {},
    symbol(icon),
    element('p', '', {}, text),
  )

export const emptyArtifacts = () => emptyNotice('inventory_2', t('taskSpace.emptyArtifacts'))
export const emptyChanges = () => emptyNotice('difference', t('taskSpace.emptyChanges'))
