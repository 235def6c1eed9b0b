import { t } from '../../../i18n'
import { inPageLanguage } from '../../../i18n/inPageLanguage'
import type { ProbeState } from './useConnectivity'

export function describeProbe({ status, message }: ProbeState): string {
  if (status === 'checking') return t('settings.model.probeChecking')
  return status === 'ok'
    ? t('settings.model.probeOk')
    : inPageLanguage(`${t('settings.model.probeFail')}：${message}`)
}
