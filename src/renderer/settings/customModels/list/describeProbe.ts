/*
 * Puts a probe's state into words; only a failure brings its message along.
 */
import { t } from '../../../i18n'
import type { ProbeState } from './useConnectivity'

export function describeProbe({ status, message }: ProbeState): string {
  if (status === 'checking') return t('settings.model.probeChecking')
  return status === 'ok'
    ? t('settings.model.probeOk')
    : `${t('settings.model.probeFail')}：${message}`
}
