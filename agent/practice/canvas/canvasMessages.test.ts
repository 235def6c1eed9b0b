/*
 * Runs a sample prompt through readCanvasMessage and checks what describeCanvas and writeCard make
 * of it. One material has asterisks in its title and the other has its content on a second line,
 * the two cases that need care.
 */
import { expect, test } from 'vitest'
import { describeCanvas } from './describeCanvas'
import { readCanvasMessage } from './readCanvasMessage'
import { writeCard } from './writeCard'

const MATERIALS = `<current_lesson_state>
当前画布：阅读角

【当前阶段约束】
你是这块画布「发现」阶段的引导者。

【本轮可用素材（2 个）——仅指本轮传入的素材，不代表画布上的全部素材】
- 素材1（图片）：窗边**的**光
  （该图片已随本条消息一并传入，可直接查看，无需下载）
- 素材2（便签）：便签
  具体内容：谁会停下来？
</current_lesson_state>`

const read = (attributes: string) =>
  readCanvasMessage([
    { type: 'text', text: `${MATERIALS}\n\n<user_query${attributes}>看看</user_query>` },
  ])!

test('what was handed over from the board is told', () => {
  // The slice drops the introduction and the blank line after it.
  expect(describeCanvas(read(' expert_name="沐舟"')).split('\n').slice(2)).toEqual([
    '- 画布：阅读角',
    '- 阶段：发现',
    '- 专家：沐舟',
    '- 素材：2',
    '    - 图片：窗边**的**光',
    '    - 便签：谁会停下来？',
  ])
  expect(readCanvasMessage([{ type: 'text', text: '看看' }])).toBeUndefined()
})

test.each(['critique', 'question'] as const)(
  'a %s has two numbered headings, each on a line of its own, and names the materials',
  (kind) => {
    const message = read(` card_source="${kind}"`)
    expect(message.card).toBe(kind)
    const card = writeCard(kind, message)
    // Asterisks left in a material's name would break this pattern, which wants whole lines in
    // bold.
    expect(card.match(/^\*\*\d\. [^*\n]+\*\*$/gm)).toHaveLength(2)
    expect(card).toMatch(/^\*\*1\. .*「窗边 的 光」.*「谁会停下来？」/s)
  },
)
