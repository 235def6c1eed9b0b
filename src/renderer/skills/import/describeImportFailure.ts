/*
 * Turns a failed import into one text for the user: a known error code picks a translated
 * sentence, and anything else falls back to the description of the raw error, then to a general
 * text.
 */
import type { SkillImportResult } from '../../../shared/hostServices'
import { t } from '../../i18n'
import { describeInstallError } from '../delivery/describeInstallError'

/** In the page's language, as far as the reason is known. */
const TEXTS: Partial<Record<NonNullable<SkillImportResult['error_code']>, string>> = {
  missing_skill_md: 'missingSkillMd',
  missing_skill_md_after_install: 'nestedSkillMd',
  unsupported_format: 'unsupportedFormat',
  not_found: 'notFound',
  invalid_slug: 'invalidSlug',
}

export function describeImportFailure({ error_code: code, error }: SkillImportResult): string {
  const text = code && TEXTS[code]
  return text
    ? t(`skills.import.${text}`)
    : describeInstallError(error) || t('skills.import.failed')
}
