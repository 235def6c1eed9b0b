import { t } from '../../i18n'

function labelOf(status: number): string {
  if (status === 403) return 'refused'
  if (status === 404) return 'missing'
  return status >= 500 ? 'broken' : 'failed'
}

/** Explains a full disk, and the status of a failed download; other errors speak for themselves. */
export function describeInstallError(error = ''): string {
  if (error.includes('ENOSPC')) return t('skills.download.diskFull')
  const [, status, code = ''] = /HTTP\s+(\d{3})(.*)/is.exec(error) ?? []
  if (!status) return error.trim()
  const detail = `HTTP ${status} ${code.trim()}`.trim()
  return t(`skills.download.${labelOf(Number(status))}`, { detail })
}
