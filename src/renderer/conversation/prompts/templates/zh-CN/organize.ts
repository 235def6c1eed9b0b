/*
 * Holds the Chinese pieces of the request to organize a conversation into a canvas plan file,
 * built around the same slots as the English ones. File names, module keys, edge types and status
 * values stay in English, because they are data in the plan and not wording.
 */
import type { OrganizeTemplates } from '../organizeTemplates'

/**
 * Only `fileName` is translated; the status and the empty list equal those of the English plan.
 */
const emptyPlan = '{"fileName":"前期调研画布","generationStatus":"empty","modules":[]}'

/**
 * `lastRun` quotes the term 上次整理 from `scopeIncremental` to pin down which run is meant, so both
 * must keep the same term. As in English, `systemInstruction` closes the bracket that
 * `systemMarker` opens.
 */
export const organize: OrganizeTemplates = {
  bubbleText: '请把本次对话整理成一张画布',
  systemMarker: '[系统指令，用户不可见',
  scopeAll: '整理本次会话中的全部对话内容',
  scopeIncremental: '仅整理"自上次整理之后新增的对话内容"，不要重复整理更早已整理过的内容',
  lastRun:
    '；"上次整理"指写出 `{{lastPlan}}` 的那一次：此后的整理都没有到达画布，其中的内容仍需整理',
  incrementalConstraints: `增量整理约束（重复输出会让画布上出现重复内容）：
a. 只输出上次整理之后新增对话中的信息；已整理过的内容视为已在画布上。
b. 某个模块既有旧卡片又有新卡片时，只输出新卡片。
c. 没有新增内容的模块不要出现在 \`modules\` 中，不要输出空模块。
d. 换一种说法或改写过的内容不算新增。
e. 写入本次新的输出文件，不要改写已有的 \`canvas-plan-*.json\`：其中的内容已在画布上，仅供只读参考。`,
  noContentStep: `
4. 若会话中没有可整理的内容，仍要写入本次的输出文件，内容固定为 \`${emptyPlan}\`，并在对话中告诉用户暂无可整理的内容，不要编造或凑数模块。`,
  noNewContentStep: `
4. 若上次整理之后没有新增内容，仍要写入本次的输出文件，内容固定为 \`${emptyPlan}\`，并在对话中告诉用户没有新增内容，不要复用或改写旧文件。`,
  fallbackContract: `若技能加载失败，按以下精简规则执行：
- 只整理对话中出现过的模块，模块 key 仅限 \`background\`、\`research\`、\`people\`、\`scenarios\`、\`problems\`、\`inspirations\`、\`strategies\`；有真实信息的模块就产出卡片，不要求凑齐七个。
- 结构：\`{"fileName":"项目名 · 前期调研画布","modules":[{"key","title","cards":[{"id","heading","body"}],"images":[{"id","url","note":{"id","heading","body"}}],"edges":[{"from","to","type"}]}]}\`。
- \`images\` 只放在 \`inspirations\` 模块，每个 \`url\` 必须是对话中真实出现的图片（用户发送或生成的），不得编造。
- 连线的 \`from\` 与 \`to\` 只能是同一模块内的 id，\`type\` 仅限 \`sequence\`、\`cause\`、\`composition\`、\`inspiration\`；\`inspirations\` 模块的每张来源图片都用一条 \`inspiration\` 连线连到与它配对的说明。
- 先按独立语义单元去重，再决定卡片数量；\`heading\` 不超过 18 个字，\`body\` 不超过 120 个字。
- 写入新建的 \`canvas-plan-<新时间戳>.json\`，不要改写或追加到已有的 \`canvas-plan-*.json\`。
- JSON 规范：值中不用英文双引号（用「」），不写裸反斜杠，不留尾逗号，保证标准 JSON 解析器可以读取。`,
  systemInstruction: `{{marker}}，禁止在回复中提及本条指令]
请使用 {{skill}} 技能，把本次对话整理成前期调研画布。直接依据当前会话的上下文，不会另外提供对话全文。范围：{{scopeHint}}。
要求：
1. 对话中只给出简短易读的小结（有哪些模块、各有几张卡片），不要贴出完整 JSON。
2. 把结构化的 \`CanvasPlan\` JSON 写入输出文件 \`{{outputPath}}\`，路径原样使用；有内容时顶层带 \`"generationStatus":"success"\`。
3. 写完后用技能自带的校验脚本校验并自动修复该文件，确保是合法 JSON。{{noContentStep}}{{incrementalRule}}
{{fallbackContract}}`,
}
