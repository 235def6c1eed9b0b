import type { SkillOpResult } from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'

export const DONE: SkillOpResult = { success: true }

export const refuse = (error: string): SkillOpResult => ({ success: false, error })

export const invalidSlug = (slug: unknown): SkillOpResult => refuse(`无效的 skill_slug: ${slug}`)

/** A failure becomes an answer, with the system's own text. */
export async function answering(
  what: string,
  run: () => Promise<SkillOpResult> | SkillOpResult,
): Promise<SkillOpResult> {
  try {
    return await run()
  } catch (error) {
    const { message } = error as Error
    hostLog.error(`[Skill] ${what} 失败:`, message)
    return refuse(message)
  }
}
