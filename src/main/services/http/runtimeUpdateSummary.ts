import { maskSecrets } from './secretMasking'

const pathOf = (address: unknown) => {
  if (typeof address !== 'string' || !address) return '#no-url'
  return URL.canParse(address) ? new URL(address).pathname : address.split('?')[0]!
}

/** The reply lists every skill with a long signed address; the log needs only which they are. */
export function summarizeRuntimeUpdate(url: string, reply: unknown): string | undefined {
  if (!url.includes('/runtime/update') || typeof reply !== 'object' || !reply) return undefined
  const { installed_skills: skills, ...rest } = reply as Record<string, unknown>
  const list = (Array.isArray(skills) ? skills : []) as Array<Record<string, unknown>>
  const installed = list.map((skill) => {
    const place = pathOf(skill.package_url)
    return `${skill.skill_slug || skill.skill_name || ''}${place === '#no-url' ? '' : '#'}${place}`
  })
  return maskSecrets(JSON.stringify({ ...rest, installed_skills: installed }))
}
