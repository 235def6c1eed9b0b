/*
 * Builds the block that binds the agent to one skill for a turn. toolOf supplies the runtime's
 * wording, and the prefix sets it into numbered steps inside a tag, by which userQuery.ts takes
 * the block out again.
 */
import { TASK_TYPE_LOCAL } from '../../../shared/taskType'

export const SKILL_LOCK_TAG = 'active_skill_lock'

/** The two runtimes call their skill tool differently. */
function toolOf(slug: string, taskType: string) {
  // JSON.stringify adds the quotes and escapes those in the slug: a.b+"c" becomes "a.b+\"c\"".
  if (taskType === TASK_TYPE_LOCAL)
    return {
      name: 'skill',
      invocation: `skill(name=${JSON.stringify(slug)})`,
      loaded: 'skill 工具成功返回即表示 SKILL.md 已加载：按其返回的内容执行，不要再次调用 skill。',
    }
  return {
    name: 'Skill',
    invocation: `Skill(skill=${JSON.stringify(slug)}, args="<把我下面的原话原样传入>")`,
    loaded:
      '出现 <command-name> 标记即表示 SKILL.md 已加载：按 SKILL.md 执行，不要再次调用 Skill 工具。',
  }
}

/** Makes the agent use the skill that the user picked, and no other. */
export function buildActiveSkillLockPrefix(skillSlug: string, taskType = 'cloud'): string {
  // Null is accepted despite the type; a slug of blanks alone counts as no choice and gives no
  // lock.
  const slug = (skillSlug ?? '').trim()
  if (!slug) return ''
  const tool = toolOf(slug, taskType)
  return [
    `<${SKILL_LOCK_TAG}>`,
    `用户在当前对话框中为本轮明确选择了技能 \`${slug}\`。你必须使用且只能使用该技能完成本轮请求，这是 BLOCKING REQUIREMENT。`,
    '',
    '强制步骤（不可跳过，不可调换顺序）：',
    `1. 本轮的第一个工具调用必须是：${tool.invocation}`,
    `2. 在 ${tool.name} 工具返回之前，不得输出任何最终答案、计划、代码或解释。`,
    '3. 不得用通用知识代替该技能：它的 SKILL.md 是本轮唯一的事实来源。',
    '4. 不得改用其他技能，即使看起来更合适。',
    '5. 不得反问用户是否要使用该技能。',
    `6. ${tool.loaded}`,
    '7. 回复中不得出现任何关于加载或调用技能的说明。',
    '',
    `如果该技能不存在或加载失败，只回复“技能 ${slug} 加载失败”并结束本轮，不得静默改用其他技能或通用回答。`,
    '',
    '———— 我的本轮请求如下 ————',
    '',
    `</${SKILL_LOCK_TAG}>\n\n`,
  ].join('\n')
}
