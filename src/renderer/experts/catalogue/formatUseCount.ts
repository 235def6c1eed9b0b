import { i18n, t } from '../../i18n'

/** Large numbers are told in the unit of the language: ten thousands, or thousands. */
export function formatUseCount(count: unknown): string {
  const uses = Math.max(0, Number(count) || 0)
  if (!Number.isFinite(uses)) return t('common.count.usage', { n: 0 }, 0)
  if (uses < 10_000) return t('common.count.usage', { n: uses }, uses)
  const isChinese = i18n.global.locale.value.toLowerCase().startsWith('zh')
  const n = isChinese ? Number((uses / 10_000).toFixed(1)) : Math.round(uses / 1_000)
  return t('common.count.usageWan', { n })
}
