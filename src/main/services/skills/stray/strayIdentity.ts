import { splitFrontMatter } from '../store/frontMatter'
import { readSkillMdText } from '../store/skillMd'

const MAX_SLUG_LENGTH = 64

interface StrayIdentity {
  slug?: string
  name?: string
}

function valueOf(block: string, key: string): string | undefined {
  const line = new RegExp(`^[ \\t]*${key}[ \\t]*:[ \\t]*(\\S.*)$`, 'im').exec(block)
  return (
    line?.[1]!
      .trim()
      .replace(/^["']|["']$/g, '')
      .trim() || undefined
  )
}

/** What an agent wrote into the front matter, in whatever letter case and indentation. */
export async function readSkillMdIdentity(folder: string): Promise<StrayIdentity> {
  const block = splitFrontMatter(await readSkillMdText(folder))?.block ?? ''
  return { slug: valueOf(block, 'slug'), name: valueOf(block, 'name') }
}

const normalizeSlug = (text: string): string =>
  text
    .toLowerCase()
    .replace(/[^a-z0-9-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .slice(0, MAX_SLUG_LENGTH)

/** The first name of which something remains; Chinese ones leave nothing. */
export const resolveStraySlug = ({ slug, name }: StrayIdentity, folderName: string): string =>
  [slug, name, folderName].map((text) => normalizeSlug(text ?? '')).find(Boolean) ?? ''
